#include "screens/profile/ChooseCharacterContext.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticCharacterData.h"
#include "model/config/StaticData.h"
#include "model/economy/ShopWrapper.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestIds.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/sector/CharacterCommands.h"
#include "model/sector/CharacterWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/AbTestManager.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/FormTabs.h"
#include "screens/purchase/ItemPurchase.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/Ask.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(CharacterBonusItemContext, Context, FIELD(BonusName), FIELD(BonusValue))
VANTREL_TYPE(SelectCharacterItemContext, Context, FIELD(Avatar), FIELD(RaceTitle), FIELD(Selected), METHOD(OnSelect))
VANTREL_TYPE(ChooseCharacterFormContext, FormContextBase,
    FIELD(Characters), FIELD(Character), FIELD(RaceTitle), FIELD(Name), FIELD(Description), FIELD(Bonuses),
    FIELD(ShowInfo), FIELD(IsCurrent), FIELD(ShowUseButton), FIELD(ShowBuyButton), FIELD(Quantity), FIELD(ItemTitle),
    FIELD(Price), METHOD(OnShowInfo), METHOD(OnCloseInfo), METHOD(OnUseItem), METHOD(OnBuyAndUseItem),
    METHOD(GoToCharacterInventory))

static constexpr auto ChangeItem = static_cast<int32_t>(BlackMarketItemId::ItemSelectCharacter);

using Target = ProfileHelper::BonusTarget;

/// Returns true if all these troops are of the kind `target`, for example infantry. Recon troops also belong to a group
/// such as infantry. But if there are only recon troops, the result is only true for `Target::Recon`.
static bool AreAllOfKind(Target target, const List<Ref<const SceneObjectType>>& troops) {
    const auto areFightersOf = [&](TroopsGroupId first, TroopsGroupId second) {
        const auto isRecon = [](const auto& type) { return type->TroopsInfo->KindId == TroopsKindId::Recon; };
        return !troops.All(isRecon) && troops.All([&](const auto& type) {
            return type->TroopsInfo->GroupId == first || type->TroopsInfo->GroupId == second;
        });
    };
    switch (target) {
    case Target::Recon:
        return troops.All([](const auto& type) { return type->TroopsInfo->KindId == TroopsKindId::Recon; });
    case Target::Infantry: return areFightersOf(TroopsGroupId::Infantry, TroopsGroupId::Infantry2);
    case Target::Armoured: return areFightersOf(TroopsGroupId::Armoured, TroopsGroupId::Armoured2);
    case Target::Artillery: return areFightersOf(TroopsGroupId::Artillery, TroopsGroupId::Artillery2);
    case Target::Aerospace: return areFightersOf(TroopsGroupId::Aerospace, TroopsGroupId::Aerospace2);
    default: return false;
    }
}

/// The static data contains a separate bonus for each troop type. If all types with a bonus are of one kind, such as
/// infantry, the list has a single entry for this kind.
List<ProfileHelper::CharacterBonusState> ProfileHelper::GetCharacterBonuses(const Ref<const CharacterInfo>& character) {
    auto result = List<CharacterBonusState>::New();
    if (!character) return result;
    using Info = CharacterInfo;
    // The keys of these dictionaries are ids of troop types. The values are percentages.
    const std::pair<Dictionary<int32_t, double> Info::*, vantrel::ProfileHelper::BonusType> tables[] = {
        {&Info::TroopsAttackBonus, BonusType::AttackBonus},
        {&Info::TroopsDefBonus, BonusType::DefenceBonus},
        {&Info::TroopsMoveSpeedBonus, BonusType::MoveSpeedBonus},
        {&Info::TroopsConstructionSpeedBonus, BonusType::TroopsConstructionSpeedBonus}};
    for (const auto target : {Target::Recon, Target::Infantry, Target::Armoured, Target::Artillery, Target::Aerospace})
        for (const auto& [table, type] : tables) {
            const auto& bonuses = (*character).*table;
            if (bonuses.IsNullOrEmpty()) continue;
            const auto troops = bonuses.Keys().Select(&StaticData::GetObjectType).Where([](const auto& troop) {
                return troop && troop->TroopsInfo;
            });
            if (AreAllOfKind(target, troops)) result.Add({target, type, bonuses.FirstOrDefault().Value});
        }
    return result;
}

/// Returns the name of an enum value in the form that text keys use.
template <class T>
static String InLowerCase(T value) {
    std::string name(ToString(value).View());
    name[0] = static_cast<char>(name[0] - 'A' + 'a');
    return name;
}

void CharacterBonusItemContext::Set(const ProfileHelper::CharacterBonusState& state) {
    BonusName.SetLocalizedValue("common-characterBonuses-" + InLowerCase(state.BonusType) + "-" +
                                InLowerCase(state.Target));
    BonusValue.SetFormat("+{0}%", state.Value);
}

static const char* TitleOf(Race race) {
    switch (race) {
    case Race::Elf: return "forms-common-troopsOrderIdArtillery";
    case Race::Orc: return "forms-common-troopsOrderIdArmoured";
    default: return "forms-common-troopsGroupIdInfantry";
    }
}

void SelectCharacterItemContext::Set(const CharacterInfo& character) {
    Avatar.Set(character.Id);
    RaceTitle.SetLocalizedValue(TitleOf(character.CharacterRace));
}

static Ref<const StaticCharacterData> Data() { return StaticData::Current()->CharacterData; }
/// Returns the id of the player's hero, or 0 if the player has never chosen one.
static int32_t CurrentHero(const UserReadGuard& user) {
    const auto hero = user.Character().GetCurrentCharacter();
    return hero ? hero->Id : 0;
}
static Ref<const BlackMarketItem> Item() { return StaticData::Current()->BlackMarketData->GetType(ChangeItem); }

void ChooseCharacterFormContext::Initialize(const UserReadGuard&) {
    TitleText.SetLocalizedValue("forms-chooseHero-chooseYourHeroTitle");
}
void ChooseCharacterFormContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Character().OnCharacterChanged);
    Subscriber.Enable(user.BlackMarket().ItemsChanged);
    Subscriber.Enable(user.Quests().QuestStateChanged);
}

/// Lists the heroes. Also shows the item that changes the player's hero, with its price and the number that the player
/// has.
void ChooseCharacterFormContext::Refresh(const UserReadGuard& user) {
    const auto item = Item();
    if (!item || !Data()) return;
    ItemTitle.Set(LocalizedText::TextOf(item->Name));
    const auto price = user.Shop().GetBlackMarketItemPrice(item);
    Price.SetFormat("{0:F0}", price ? price->GoldMoney : 0);
    Quantity.Set(user.BlackMarket().GetItemsCount(ChangeItem));
    Characters->Fill<SelectCharacterItemContext>(
        Data()->Characters, [this](SelectCharacterItemContext& row, const Ref<const CharacterInfo>& character) {
            row.Set(*character);
            row.OnClick = {this, &ChooseCharacterFormContext::ShowCharacter};
        });
    // Keep showing the hero that the player has selected. But if the player has just changed their own hero, show the
    // new one and close the details.
    const int32_t currentHero = CurrentHero(user);
    const bool hasHeroChanged = _heroAtLastRefresh != currentHero;
    _heroAtLastRefresh = currentHero;
    ShowCharacter(hasHeroChanged ? currentHero : HeroIndex);
    if (hasHeroChanged) ShowInfo.Set(false);
}

/// Shows a hero with their bonuses. If this isn't the player's hero, shows a button to use the item that changes the
/// hero, or to buy the item.
void ChooseCharacterFormContext::ShowCharacter(int32_t id) {
    for (int32_t i = 0; i < Characters->Count(); ++i) (*Characters)[i]->Selected.Set((*Characters)[i]->Avatar == id);
    HeroIndex.Set(id);
    // `IsCurrent` hides the buttons. But while a quest asks the player to choose a hero, the player can also choose the
    // current one. So `IsCurrent` is always false then.
    IsCurrent.Set(!CanChooseShownHero());
    ShowUseButton.Set(!IsCurrent && Quantity > 0);
    ShowBuyButton.Set(!IsCurrent && Quantity == 0);
    const auto character = Data()->Get(id);
    Bonuses->Set(ProfileHelper::GetCharacterBonuses(character));
    if (!character) return;
    Name.Set(LocalizedText::TextOf(character->Name));
    Description.Set(LocalizedText::TextOf(character->Description));
    RaceTitle.SetLocalizedValue(TitleOf(character->CharacterRace));
    Character->Set(id, /*isPortraitView=*/false);
    Character->ResetCameraTrigger.Set();
}

/// Returns true if the player can choose the shown hero. The player can always choose a different hero. The current
/// hero can only be chosen while a quest asks the player to choose one.
bool ChooseCharacterFormContext::CanChooseShownHero() const {
    const auto user = AppModel::ReadUser();
    // An A/B test has a different tutorial, in which another quest asks the player to choose a hero.
    constexpr int32_t ChooseRaceOfTestGroup = 200112;
    const auto quest = user.Quests().GetStateByPrototype(
        AppModel::AbTest().IsUserInGroup(AbTestGroupId::ThornvaleEngineWizard) ? ChooseRaceOfTestGroup
                                                                               : FluentQuestId::ChooseRace);
    const bool isQuestOpen = quest && quest->StateId != QuestStateId::Completed;
    return HeroIndex != CurrentHero(user) || isQuestOpen;
}

bool ChooseCharacterFormContext::CheckShownHero() {
    if (!Data()->Get(HeroIndex)) return ShowMessage("forms-chooseHero-chooseYourHeroTitle"), false;
    if (CanChooseShownHero()) return true;
    ShowMessage("forms-chooseHero-sameCharacterSelectedAlert");
    return false;
}

String ChooseCharacterFormContext::GetReplacementQuestion(bool hasItem) const {
    const int32_t current = CurrentHero(AppModel::ReadUser());
    const auto hero = Data()->Get(current);
    if (!hero || current == HeroIndex) return nullptr;
    const auto currentName = LocalizedText::TextOf(hero->Name);
    return hasItem ? Localized("forms-chooseHero-replaceWithItem", currentName, Name, ItemTitle)
                   : Localized("forms-chooseHero-replaceForGold", currentName, Name, Price);
}

/// Returns true if the game no longer offers the player's portrait. If the player replaces such a portrait, they can't
/// get it back.
static bool IsPortraitWithdrawn() {
    int32_t portrait;
    const auto& portraits = StaticData::Current()->AvatarInfosData;
    return !TryParse(AppModel::ReadUser().Sector().Avatar().ViewOrEmpty(), portrait) || !portraits ||
           !portraits.Any([&](const auto& info) { return info->Index == portrait; });
}

/// Changes the hero. First asks whether the portrait should change too, because the player couldn't get the old one
/// back. Both answers change the hero.
static void ChangeHeroAndAskAboutPortrait(int32_t heroId) {
    const auto changeHero = [heroId](bool changesPortrait) {
        New<SetRaceAndGenderExCmd>(heroId, changesPortrait)->BlockUi()->Execute();
    };
    const auto onYes = [changeHero] { changeHero(/*changesPortrait=*/true); };
    const auto onNo = [changeHero] { changeHero(/*changesPortrait=*/false); };
    Ask(Localized("popup-deletedAvatar-changeHero"), onYes, onNo);
}

Action<> ChooseCharacterFormContext::ChangeToShownHero() {
    if (IsPortraitWithdrawn()) return [heroId = HeroIndex.Value()] { ChangeHeroAndAskAboutPortrait(heroId); };
    return DoLater(New<SetRaceAndGenderCmd>(HeroIndex));
}

/// Changes the hero with an item that the player has. Asks for a confirmation if the player already has a hero.
void ChooseCharacterFormContext::OnUseItem() {
    if (!CheckShownHero()) return;  // a message says why the player can't choose this hero
    const auto change = ChangeToShownHero();
    if (const auto question = GetReplacementQuestion(/*hasItem=*/true); !question.IsNull())
        vantrel::Ask(question, change);
    else
        change();
}

void ChooseCharacterFormContext::OnBuyAndUseItem() {
    if (!CheckShownHero()) return;
    if (const auto item = Item())
        ItemPurchase::Buy(item, ChangeToShownHero(), 1, {}, GetReplacementQuestion(/*hasItem=*/false));
}

void ChooseCharacterFormContext::GoToCharacterInventory() {
    AppViewModel::Forms()->Open(FormType::CurrentUserInfoForm, FormNavigation::OpenTab(FormTabs::HeroItems));
}
}
