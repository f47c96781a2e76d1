/*
 * Fills the form about one skin from either another player's note or a skin given by the caller.
 * `Refresh` picks the source, looks up the skin type in the static data and sets the properties,
 * while `GetBonuses` builds the list of rewards. `Refresh` also stores the type id that
 * `OnOpenOffer` needs later.
 */
#include "screens/market/TemporarySkinInfoContext.h"

#include "base/Register.h"
#include "model/config/StaticData.h"
#include "model/economy/DefenseCenterWrapper.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/map/UserNote.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorSkinType.h"
#include "model/sector/TemporarySkin.h"
#include "screens/market/TemporarySectorSkinHelper.h"
#include "screens/rewards/TrophyDataFactory.h"
#include "services/text/FormatHelper.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

VANTREL_TYPE(TemporarySkinInfoContext, FormContextBase,
    FIELD(Picture), FIELD(DefBonusValue), FIELD(Duration), FIELD(Bonuses), FIELD(IsBuyable), METHOD(OnOpenOffer))

static List<Ref<TrophyItemData>> GetBonuses(const UserReadGuard& user, const TemporarySkinInfoState& state) {
    if (!state.Note) return TrophyDataFactory::Get(user, state.Skin);
    const auto& effects = state.Note->EffectItems;
    // The note's effects can have other sources, so only those from the temporary skin are kept. A
    // null list is shown as an empty one.
    return TrophyDataFactory::Get(user, effects ? effects.Where([](const auto& effect) {
        return effect->Source == EffectSource::TemporarySector;
    })
                                                : List<Ref<LightEffectItem>>::New());
}

/// Shows a skin, which changes the look of a base and gives bonuses. If `state.Note` is set, shows the skin of that
/// player's base. Its duration stays empty, because the client doesn't know it. Otherwise shows `state.Skin`, which
/// comes from an offer or an item.
void TemporarySkinInfoContext::Refresh(const UserReadGuard& user) {
    const auto& state = *CurrentState;
    const bool isOfOtherPlayer = static_cast<bool>(state.Note);
    const int32_t typeId = isOfOtherPlayer ? state.Note->SectorSkinId : state.Skin->SkinTypeId;
    // This is set before the type is looked up, so the button is updated even for an unknown type.
    // `CanBuy` is only asked if the state allows buying at all.
    IsBuyable.Set(state.IsBuyable && TemporarySectorSkinHelper::CanBuy(user, typeId));
    const auto type = StaticData::GetSectorSkinType(typeId);
    // For an unknown type, the title, the other properties and `_typeId` keep their previous
    // values.
    if (!type) return;
    TitleText.Set(LocalizedText::TextOf(type->NameLocalized));
    _typeId = typeId;
    Picture.Set(typeId);
    DefBonusValue.Set(
        type->DefenceBonusPoints
            ? FormatHelper::Percent(DefenseCenterWrapper::ConvertDefenceBonusToPercentage(*type->DefenceBonusPoints))
            : String(""));
    // `state.Skin` is read only when there is no note, as with the type id above.
    Duration.Set(isOfOtherPlayer ? String("")
                                 : FormatHelper::GetDateTimeString(
                                       TimeSpan::FromSeconds(state.Skin->SkinEffectInfo->TimeSeconds),
                                       DateFormatModes::Full));
    Bonuses->Set(GetBonuses(user, state));
}

void TemporarySkinInfoContext::OnOpenOffer() { TemporarySectorSkinHelper::OpenOffer(_typeId); }

}
