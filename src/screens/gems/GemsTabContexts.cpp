#include "screens/gems/GemsTabContexts.h"

#include <algorithm>
#include <tuple>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/army/TroopsGroupId.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/GemTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/heroes/GemCommands.h"
#include "model/heroes/GemWrapper.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketItemTypeId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/MarketStates.h"
#include "screens/purchase/BuyAndUseItemParamsBuilder.h"
#include "screens/purchase/ItemPurchase.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/Ask.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(GemItemContext, GemInfoContext, FIELD(Count), FIELD(GemEnabled), METHOD(OnClick))
VANTREL_TYPE(GemChestContext, Context, FIELD(Name), FIELD(Count), METHOD(OnOpen), METHOD(OnOpenAll))
VANTREL_TYPE(GemsTabContext, RefreshableContext,
    FIELD(GemsTypeDropDownItems), FIELD(GemsPurposeDropDownItems), FIELD(Chests), FIELD(CollectionGemsItems),
    FIELD(GemsCollectionEmpty), METHOD(OnButtonBlackMarketClick))
VANTREL_TYPE(GemSlotContext, GemInfoContext, FIELD(SlotLocked), FIELD(GemInserted), METHOD(OnClick))
VANTREL_TYPE(GemsActivationControlContext, GemsTabContext, FIELD(GemSlots))
VANTREL_TYPE(GemsCraftingControlContext, GemsTabContext,
    FIELD(GemToCraftInfo), FIELD(ResultGemInfo), FIELD(InsertedGemsCount), FIELD(CraftingEnabled),
    FIELD(CraftAllGemsEnabled), METHOD(OnButtonCraftClick), METHOD(OnCraftAllClick))

static bool IsAttackGem(const SceneObject& gem) {
    const auto info = gem.Type()->GemInfo->GetLevelInfo(gem.Level());
    return info && info->Bonus->AttackBonus > 0;
}

/// Returns the troops group that the gem makes stronger.
static TroopsGroupId GetTroopsGroup(const SceneObject& gem) {
    const auto types = gem.Type()->GemInfo->AffectedTypes;
    const auto type = types.IsNullOrEmpty() ? nullptr : StaticData::GetObjectType(types[0]);
    return type && type->TroopsInfo ? type->TroopsInfo->GroupId : TroopsGroupId{-1};
}

static constexpr TroopsGroupId Groups[] = {TroopsGroupId::Infantry, TroopsGroupId::Armoured, TroopsGroupId::Artillery,
                                           TroopsGroupId::Aerospace};

void GemItemContext::Set(const List<Ref<SceneObject>>& gems, int32_t levelLimit, Action<int64_t> onSelect) {
    const auto& gem = *gems[0];
    GemInfoContext::Set(gem);
    Count.Set(gems.Count());
    GemEnabled.Set(gem.Level() <= levelLimit);
    _id = gem.Id;
    _onSelect = std::move(onSelect);
}

void GemChestContext::Set(const MarketStock& chests) {
    _item = chests.Item;
    Name.Set(LocalizedText::TextOf(_item->Name));
    Count.Set(chests.Count);
}
void GemChestContext::OnOpen() { ItemPurchase::Use(_item, 1); }
void GemChestContext::OnOpenAll() { ItemPurchase::Use(_item, Count); }

/// Fills the filters for the list of gems: attack or defence, and the group of troops.
GemsTabContext::GemsTabContext() {
    GemsTypeDropDownItems->SetLocalized(
        {"forms-gems-filterAll", "forms-gems-filterAttack", "forms-gems-filterDefence"});
    GemsPurposeDropDownItems->SetLocalized({"forms-gems-filterAllTroops", "forms-unitInfo-troopsGroupInfantry",
                                            "forms-unitInfo-troopsGroupCavalery", "forms-common-troopsOrderIdArtillery",
                                            "forms-common-troopsOrderIdAerospace"});
    GemsTypeDropDownItems->OnItemSelected.Subscribe(_onFilter);
    GemsPurposeDropDownItems->OnItemSelected.Subscribe(_onFilter);
}

void GemsTabContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Gem().OnChanged);
    Subscriber.Enable(user.BlackMarket().ItemsChanged);
    Subscriber.Enable(user.Sector().OnBuildingFinished);  // a higher level of the lab allows stronger gems
}

int32_t GemsTabContext::GetLevelLimit(const UserReadGuard& user) const {
    const auto lab = user.Sector().GetBuildingByType(BuildingTypeId::BuildingIdGemsLab, /*minLevel=*/1);
    const auto level = lab ? lab->GetBuildingLevelInfo() : nullptr;
    return level ? level->GemCraftLevelLimit.value_or(0) : 0;
}

bool GemsTabContext::IsShown(const SceneObject& gem) const {
    enum Kind { AllKinds, Attack, Defence };
    constexpr int32_t AllGroups = 0;
    if (!gem.Type() || !gem.Type()->GemInfo) return false;
    const int32_t kind = GemsTypeDropDownItems->Index(), group = GemsPurposeDropDownItems->Index();
    const bool fitsKind = kind == AllKinds || IsAttackGem(gem) == (kind == Attack);
    return fitsKind && (group == AllGroups || GetTroopsGroup(gem) == Groups[group - 1]);
}

/// Lists the player's gems and unopened chests. Equal gems are shown as one stack. Gems that the player can't use yet,
/// because the level of the lab is too low, come last.
void GemsTabContext::Refresh(const UserReadGuard& user) {
    const auto levelLimit = GetLevelLimit(user);
    const auto getOrder = [levelLimit](const auto& gem) {
        const auto groupIndex = std::ranges::find(Groups, GetTroopsGroup(*gem)) - Groups;
        const bool isLocked = gem->Level() > levelLimit;
        // Attack gems come before defence gems. In both parts, gems for aerospace troops come first and gems for
        // infantry last. Gems for the same troops are sorted by level, with the highest level first.
        return std::tuple(isLocked, !IsAttackGem(*gem), -groupIndex, -gem->Level(), gem->TypeId);
    };
    const auto gems = user.Gem().Gems().Where([this](const auto& gem) { return IsShown(*gem); }).OrderBy(getOrder);
    auto stacks = List<List<Ref<SceneObject>>>::New();
    for (const auto& gem : gems) {
        // The gems are sorted, so equal ones are next to each other.
        const auto isEqual = [&](const auto& other) {
            return other->TypeId == gem->TypeId && other->Level() == gem->Level();
        };
        if (stacks.Count() == 0 || !isEqual(stacks[stacks.Count() - 1][0])) stacks.Add(List<Ref<SceneObject>>::New());
        stacks[stacks.Count() - 1].Add(gem);
    }
    CollectionGemsItems->Fill<GemItemContext>(stacks, [&](auto& item, const auto& stack) {
        item.Set(stack, levelLimit, {this, &GemsTabContext::Select});
    });
    Chests->Set(BlackMarketItemsProvider::GetItems(user, Categories::GemChests, MarketView::OwnItemsOnly));
    GemsCollectionEmpty.Set(stacks.Count() + Chests->Count() == 0);
}

void GemsTabContext::Select(int64_t gemId) {
    const auto user = AppModel::ReadUser();
    if (const auto gem = user.Gem().Get(gemId)) OnGemSelected(user, gem);
}

void GemsTabContext::OnButtonBlackMarketClick() {
    AppViewModel::Forms()->Open(FormType::BlackMarketForm, New<BlackMarketState>(Categories::GemChests));
}

void GemsTabContext::OfferLab(const Ref<SceneObject>& gem, int32_t gemLevel, int32_t missingLimit) {
    const auto labLevels = StaticData::GetObjectType(BuildingTypeId::BuildingIdGemsLab)->BuildingInfo->LevelInfos;
    const int32_t index = labLevels.FindIndex(
        [=](const auto& labLevel) { return labLevel->GemCraftLevelLimit.value_or(missingLimit) >= gemLevel; });
    // If even the best lab can't handle such gems, name the highest lab level.
    const int32_t neededLabLevel = index < 0 ? labLevels.Count() : index + 1;
    const auto state = New<ActivateGemState>();
    state->Gem = gem;
    state->Info = Localized("popups-gems-activationGemPopup-attentionArticle-gemHighLevel", neededLabLevel);
    state->ButtonText = Localized("popups-gems-activationGemPopup-buttonUpdateBuildingLabel");
    state->OnClick = ShowLab;
    AppViewModel::Popups()->Open(state);
}

static Ref<SceneObject> FindGem(const UserReadGuard& user, int32_t slotId) {
    return user.Gem().ActiveGems().FirstOrDefault([slotId](const auto& gem) { return gem->GemInfo->SlotId == slotId; });
}

/// Returns true if the player must unlock this slot before it can hold a gem. If the server hasn't sent a list of
/// unlocked slots, only their number is known, and the slots with the lowest ids are unlocked.
static bool IsLocked(const UserReadGuard& user, int32_t slotId) {
    if (const auto slots = user.Gem().ActivatedSlots()) return !slots.Contains(slotId);
    return user.Gem().GetUnlockedSlotsCount() - Features()->IsGemSlotsFixEnabled < slotId;
}

static List<int32_t> GetSlotIds() {
    return Features()->IsGemSlotsFixEnabled ? List<int32_t>{0, 1, 2} : List<int32_t>{1, 2, 3};
}

void GemSlotContext::SetSlot(const UserReadGuard& user, int32_t slotId) {
    _id = slotId;
    _gem = FindGem(user, slotId);
    SlotLocked.Set(!_gem && IsLocked(user, slotId));
    GemInserted.Set(_gem != nullptr);
    if (_gem) Set(*_gem);
}

/// Returns true if the gem's level is so low that the player can take it out of its slot without losing it. To take out
/// other gems without losing them, the player needs an item.
static bool IsNeverDestroyed(const SceneObject& gem) {
    const auto settings = Features()->Unit;
    return settings->LowLevelGemsExtractEnabled && gem.Level() <= settings->LowGemsExtractLevel;
}

/// Takes the gem out of its slot. Gems of low levels return to the player's storage. All other gems are destroyed,
/// unless the player uses an item that saves them.
void GemSlotContext::TakeOut() {
    const auto gem = _gem;
    const auto level = gem->Level();
    const bool isNeverDestroyed = IsNeverDestroyed(*gem);
    const auto name = Localized(IsAttackGem(*gem) ? "popups-extractGemPopup-gemTypeColor-attack"
                                                  : "popups-extractGemPopup-gemTypeColor-defence",
                                LocalizedText::TextOf(gem->Type()->Name), level);
    const auto question = Localized(
        isNeverDestroyed ? "popups-gems-extractingGemPopup-lowLevelGemInfo" : "popups-extractGemPopup-destroyGemAlert",
        name);
    // `BreakGemCmd` moves the gem to the storage if `isNeverDestroyed` is true. Otherwise it destroys the gem.
    const auto takeOutWithoutItem = [question, takeOut = DoLater(New<BreakGemCmd>(gem->Id))] {
        vantrel::Ask(Warning(question), takeOut);
    };
    if (isNeverDestroyed) return takeOutWithoutItem();

    const auto savesGem = [level](const auto& item) {
        const auto& data = item.GemRemovalData;
        return data && data->GemLevelFrom <= level && level <= data->GemLevelTo;
    };
    const auto state = BuyAndUseItemParamsBuilder::Build("popups-gems-extractingGemPopup-title",
                                                         "popups-gems-extractingGemPopup-articleExplanation", savesGem);
    if (!state) return takeOutWithoutItem();  // the player has no item that saves the gem, and can't buy one
    state->Description = Localized("popups-gems-extractingGemPopup-articleExplanation", name);
    state->Use = [self = Ref(this), id = gem->Id](const auto& item) { self->Do(New<RemoveGemCmd>(id, item->Id)); };
    state->OtherText = Localized("forms-gems-extractingItem-buttonRemoveLabel");
    state->Other = takeOutWithoutItem;
    BuyAndUseItemParamsBuilder::Offer(state);
}

void GemSlotContext::OnClick() {
    if (_gem) return TakeOut();
    if (!SlotLocked) return;
    const auto state = BuyAndUseItemParamsBuilder::Build(
        "popups-gems-unlockSlotPopup-title", "popups-gems-unlockSlotPopup-articleAttention-keyExist",
        [](const auto& item) { return item.ItemTypeId() == BlackMarketItemTypeId::SlotActivatorItems; });
    // The command always uses up the same type of item, so it doesn't need the item that the player has chosen.
    if (state) state->Use = [buy = DoLater(New<BuyGemSlotCmd>(_id))](const auto&) { buy(); };
    BuyAndUseItemParamsBuilder::Offer(state);  // shows a message if `state` is null, because there is no such item
}

void GemsActivationControlContext::Refresh(const UserReadGuard& user) {
    GemsTabContext::Refresh(user);
    GemSlots->Fill<GemSlotContext>(GetSlotIds(), [&](auto& slot, int32_t id) { slot.SetSlot(user, id); });
}

/// Opens a popup where the player can put this gem into a free slot. If this isn't possible now, the popup says why:
/// the lab's level is too low, there is no free slot, or a gem of the same type is already active.
void GemsActivationControlContext::OnGemSelected(const UserReadGuard& user, const Ref<SceneObject>& gem) {
    if (gem->Level() > GetLevelLimit(user)) return OfferLab(gem, gem->Level());
    const auto state = New<ActivateGemState>();
    state->Gem = gem;
    const auto freeSlots = GetSlotIds().Where([&](int32_t id) { return !FindGem(user, id) && !IsLocked(user, id); });
    const bool isTypeActive =
        user.Gem().ActiveGems().Any([&](const auto& active) { return active->TypeId == gem->TypeId; });
    if (isTypeActive) {
        state->Info = Localized("popups-gems-activationGemPopup-attentionArticle-similarGemAlreadyActivated");
    } else if (freeSlots.Count() == 0) {
        state->Info = Localized("popups-gems-activationGemPopup-noFreeSlot");
    } else {
        state->Info = Localized(IsNeverDestroyed(*gem) ? "popups-gems-activationGemPopup-attentionArticle"
                                                       : "popups-gems-activationGemPopup-attentionArticle-isDestroyed");
        state->ButtonText = Localized("forms-gems-activationGemsControl-buttonActivateLabel");
        state->OnClick = DoLater(New<ActivateGemCmd>(gem->Id, freeSlots[0]));
    }
    AppViewModel::Popups()->Open(state);
}

/// Lists the gems. Pairs of equal gems can be combined into better gems. The button that combines all pairs is only
/// enabled if there are at least `AllGemsCraftPairCount` pairs.
void GemsCraftingControlContext::Refresh(const UserReadGuard& user) {
    GemsTabContext::Refresh(user);
    const auto levelLimit = GetLevelLimit(user);
    const auto getKind = [](const auto& gem) {
        constexpr int32_t LevelsPerType = 100;  // more than any gem has
        return gem->TypeId * LevelsPerType + gem->Level();
    };
    int32_t possibleCrafts = 0;
    for (const auto& stack : user.Gem().Gems().GroupBy(getKind)) {
        const auto& gem = *stack.Value[0];
        if (gem.Level() <= levelLimit && GemWrapper::HasNextLevel(gem))
            possibleCrafts += stack.Value.Count() / GemWrapper::GemsCountToUpgrade;
    }
    CraftAllGemsEnabled.Set(possibleCrafts >= Features()->AllGemsCraftPairCount);
}

/// Selects two equal gems that the player can combine into one gem of the next level, and shows the new gem. If the
/// player has only one such gem, the button for combining stays disabled.
void GemsCraftingControlContext::OnGemSelected(const UserReadGuard& user, const Ref<SceneObject>& gem) {
    if (!GemWrapper::HasNextLevel(*gem))
        return ShowMessage("forms-gems-craftingGemsControl-conformationMessage-gemHasHighestLevel");
    const int32_t newGemLevel = gem->Level() + 1;
    const auto lab = user.Sector().GetBuildingByType(BuildingTypeId::BuildingIdGemsLab, /*minLevel=*/1);
    const auto labLevel = lab ? lab->GetBuildingLevelInfo() : nullptr;
    const bool isUnlimited = labLevel && !labLevel->GemCraftLevelLimit;
    if (!isUnlimited && gem->Level() > GetLevelLimit(user))
        return OfferLab(gem, newGemLevel, /*missingLimit=*/newGemLevel);
    const auto equal = user.Gem().Gems().Where(
        [&](const auto& each) { return each->TypeId == gem->TypeId && each->Level() == gem->Level(); });
    _gemsForCrafting = equal.Take(GemWrapper::GemsCountToUpgrade).Select([](const auto& each) { return each->Id; });
    InsertedGemsCount.Set(_gemsForCrafting.Count());
    CraftingEnabled.Set(_gemsForCrafting.Count() == GemWrapper::GemsCountToUpgrade);
    GemToCraftInfo->Set(*gem);
    ResultGemInfo->Set(*gem->Type(), newGemLevel);
}

void GemsCraftingControlContext::Clear() {
    InsertedGemsCount.Set(0);
    CraftingEnabled.Set(false);
}

void GemsCraftingControlContext::OnButtonCraftClick() {
    if (IsBusy) return;
    if (CraftingEnabled) Do(New<UpgradeGemCmd>(_gemsForCrafting)->BlockUi());
    Clear();
}

void GemsCraftingControlContext::OnCraftAllClick() {
    const bool isStarted = Do(New<UpgradeAllGemsCmd>()->BlockUi());
    if (isStarted) Clear();
}

}
