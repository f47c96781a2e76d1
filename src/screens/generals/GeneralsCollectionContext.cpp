/*
 * Fills the screen that lists the types of generals by rarity, and the popup that describes one
 * type. The form creates a section for each rarity in the static data, the section fills a card
 * for each type, and the card keeps its rarity. A click passes type and rarity to the popup in a
 * `GeneralDescriptionState`. The popup takes its skills from a general that `MakeBest` builds in
 * memory, not from one that the player owns.
 */
#include "screens/generals/GeneralsCollectionContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/StaticData.h"
#include "model/config/StaticGeneralsData.h"
#include "model/heroes/GeneralIds.h"
#include "model/heroes/GeneralTypeInfo.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/player/UserReadGuard.h"
#include "screens/forms/FeatureStates.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

VANTREL_TYPE(GeneralDescriptionPopupContext, PopupContextBase,
    FIELD(GeneralType), FIELD(Name), FIELD(Description), FIELD(Skills), METHOD(ClosePopup))
VANTREL_TYPE(GeneralCollectionFullInfoItemContext, Context,
    FIELD(GeneralType), FIELD(Name), FIELD(Description), FIELD(IsAvailable), METHOD(OnClick))
VANTREL_TYPE(GeneralFullCollectionItemContext, Context, FIELD(Title), FIELD(GeneralsCollection))
VANTREL_TYPE(GeneralsCollectionFormContext, FormContextBase, FIELD(FullGeneralCollection), METHOD(OnScrollsButtonClick))

static const StaticGeneralsData& Data() { return *StaticData::Current()->GeneralsData; }

/// Returns a general of this type with the highest possible rank, level and skills. Returns null if there are no
/// generals of this type with this rarity.
static Ref<UserVantrelDataGeneral> MakeBest(GeneralTypeId type, GeneralRarity rarity) {
    const auto typeId = static_cast<int32_t>(type);
    const auto group = Data().GeneralsTypesGroups[typeId];  // the types of a group have the same power
    // `Power` is nested: group, then rarity, then rank, then level. The keys of the two inner
    // tables therefore show which ranks and levels exist.
    const auto& ranks = Data().Power[group].GetValueOrDefault(static_cast<int32_t>(rarity));
    // Must come before the search for the highest rank, which needs at least one key.
    if (ranks.IsNullOrEmpty()) return nullptr;
    auto best = New<UserVantrelDataGeneral>();
    best->TypeId = type;
    best->Rarity = rarity;
    const int32_t rank = ranks.Keys().Max([](int32_t each) { return each; });
    best->Rank = GeneralRank{rank};
    // The levels belong to the rank chosen above. If rank 5 ends at level 50 and rank 6 at level
    // 60, the result is rank 6 with level 60.
    best->Level = ranks[rank].Keys().Max([](int32_t each) { return each; });
    best->AwakeningLevel = Data().MaxAwakeningLevel;
    // Gives each skill of the type the same limit that `GeneralsHelper::IsAllSkillsMaxLevel`
    // checks.
    best->SkillLevels = Data().GetType(typeId)->SkillTypes.ToDictionary(
        [](int32_t skill) { return skill; }, [](int32_t) { return Data().MaxSkillPointsCanBeDistributed; });
    return best;
}

/// Shows the description of a type of generals, and the best skills that such a general can reach.
void GeneralDescriptionPopupContext::Set() {
    const auto& state = *CurrentState();
    GeneralType.Set(state.Type);
    Name.Set(GeneralsHelper::GetGeneralName(state.Type));
    Description.Set(GeneralsHelper::GetGeneralDescription(state.Type));
    const auto best = MakeBest(state.Type, state.Rarity);
    if (best)
        Skills->Set(GeneralSkillContext::GetParams(AppModel::ReadUser(), *best));
    else
        Skills->Clear();
}

void GeneralCollectionFullInfoItemContext::Set(GeneralTypeId type, GeneralRarity rarity, bool isAvailable) {
    GeneralType.Set(type);
    // No property shows the rarity, but `OnClick` needs it, because the type alone doesn't
    // determine the best general.
    _rarity = rarity;
    Name.Set(GeneralsHelper::GetGeneralName(type));
    Description.Set(GeneralsHelper::GetGeneralSpecializationName(type));
    IsAvailable.Set(isAvailable);
}

void GeneralCollectionFullInfoItemContext::OnClick() {
    AppViewModel::Popups()->Open(New<GeneralDescriptionState>(GeneralTypeId{GeneralType.Value()}, _rarity));
}

/// Shows all types of generals with this rarity, and marks those that the player owns.
void GeneralFullCollectionItemContext::Set(const UserReadGuard& user, GeneralRarity rarity) {
    Title.Set(GeneralsHelper::GetGeneralRarenessText(rarity));
    const auto generals = user.Generals().GeneralsCollection();
    // Type and rarity must both match. A player who owns a type only with rarity 2 sees it marked
    // in that section, but not in the section for rarity 3. Without a collection, no card is
    // marked.
    const auto isOwned = [&](GeneralTypeId type) {
        return generals && generals.Any([&](const auto& general) {
            return general->TypeId == type && general->Rarity == rarity;
        });
    };
    GeneralsCollection->Fill<GeneralCollectionFullInfoItemContext>(
        GeneralsHelper::GetAllTypes(),
        [&](GeneralCollectionFullInfoItemContext& card, GeneralTypeId type) { card.Set(type, rarity, isOwned(type)); });
}

// A change to the player's generals can change which cards are marked as owned.
void GeneralsCollectionFormContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Generals().OnChanged);
}

void GeneralsCollectionFormContext::Refresh(const UserReadGuard& user) {
    TitleText.SetLocalizedValue("forms-generalsCollection-title");
    FullGeneralCollection->Set(user, Data().Rarities().Select([](int32_t rarity) { return GeneralRarity{rarity}; }));
}

void GeneralsCollectionFormContext::OnScrollsButtonClick() {
    // The category only selects a page inside the tab `Collection`, so the tab `Summon` must be
    // requested separately.
    AppViewModel::Forms()->Open(New<GeneralsCenterState>(GeneralsCenterTab::Summon, GeneralCenterCategory::Info));
}

}
