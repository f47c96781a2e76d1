#include "screens/gems/GemsTabContexts.h"

#include <algorithm>
#include <tuple>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/GemTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/TroopsGroupId.h"
#include "model/config/TroopsTypeInfo.h"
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

VANTREL_TYPE(GemItemContext, GemInfoContext, "Assets.Mobile.ViewModel.Base.Forms.Gems.GemItemContext",
    FIELD(Count), FIELD(GemEnabled), METHOD(OnClick))
VANTREL_TYPE(GemChestContext, SimpleContext, nullptr, FIELD(Name), FIELD(Count), METHOD(OnOpen), METHOD(OnOpenAll))
VANTREL_TYPE(GemsTabContext, RefreshableContext, "Assets.Mobile.ViewModel.Base.Forms.Gems.GemsStorageControlContext",
    FIELD(GemsTypeDropDownItems), FIELD(GemsPurposeDropDownItems), FIELD(Chests), FIELD(CollectionGemsItems),
    FIELD(GemsCollectionEmty), METHOD(OnButtonBlackMarketClick))
VANTREL_TYPE(GemSlotContext, GemInfoContext, "Assets.Mobile.ViewModel.Base.Forms.Gems.GemSlotContext",
    FIELD(SlotLocked), FIELD(GemInserted), METHOD(OnClick))
VANTREL_TYPE(GemsActivationControlContext, GemsTabContext,
    "Assets.Mobile.ViewModel.Base.Forms.Gems.GemsActivationControlContext", FIELD(GemSlots))
VANTREL_TYPE(GemsCraftingControlContext, GemsTabContext,
    "Assets.Mobile.ViewModel.Vantrel.Forms.Gems.VantrelGemsCraftingControlContext",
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
    const auto lab = user.Sector().GetBuildingByType(BuildingTypeId::BuildingIdGemsLab, 1);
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

void GemsTabContext::Refresh(const UserReadGuard& user) {
    const auto limit = GetLevelLimit(user);
    const auto gems =
        user.Gem().Gems().Where([this](const auto& gem) { return IsShown(*gem); }).OrderBy([limit](const auto& gem) {
            const auto group = std::ranges::find(Groups, GetTroopsGroup(*gem)) - Groups;
            return std::tuple(gem->Level() > limit, !IsAttackGem(*gem), -group, -gem->Level(), gem->TypeId);
        });
    auto stacks = List<List<Ref<SceneObject>>>::New();
    for (const auto& gem : gems) {
        const auto isEqual = [&](const auto& other) {
            return other->TypeId == gem->TypeId && other->Level() == gem->Level();
        };
        if (stacks.Count() == 0 || !isEqual(stacks[stacks.Count() - 1][0])) stacks.Add(List<Ref<SceneObject>>::New());
        stacks[stacks.Count() - 1].Add(gem);
    }
    CollectionGemsItems->Fill<GemItemContext>(stacks, false, [&](auto& item, const auto& stack) {
        item.Set(stack, limit, {this, &GemsTabContext::Select});
    });
    Chests->Set(BlackMarketItemsProvider::GetItems(user, Categories::GemChests, MarketView::OwnItemsOnly));
    GemsCollectionEmty.Set(stacks.Count() + Chests->Count() == 0);
}

void GemsTabContext::Select(int64_t gemId) {
    const auto user = AppModel::ReadUserOrUseCurrent();
    if (const auto gem = user.Gem().Get(gemId)) OnGemSelected(user, gem);
}

void GemsTabContext::OnButtonBlackMarketClick() {
    AppViewModel::Forms()->Open(FormType::BlackMarketForm, New<BlackMarketState>(Categories::GemChests));
}

/// Tells the player that the lab's level is too low for this gem. Offers to open the lab.
void GemsTabContext::OfferLab(const Ref<SceneObject>& gem, int32_t level) {
    const auto levels = StaticData::GetObjectType(BuildingTypeId::BuildingIdGemsLab)->BuildingInfo->LevelInfos;
    const int32_t levelIndex =
        levels.FindIndex([level](const auto& each) { return each->GemCraftLevelLimit.value_or(0) >= level; });
    const auto state = New<ActivateGemState>();
    state->Gem = gem;
    state->Info = Localized("popups-gems-activationGemPopup-attentionArticle-gemHighLevel",
                            levelIndex < 0 ? levels.Count() : levelIndex + 1);
    state->ButtonText = Localized("popups-gems-activationGemPopup-buttonUpdateBuildingLabel");
    state->OnClick = ShowLab;
    AppViewModel::Popups()->Open(PopupType::ActivateGemPopup, state);
}

static Ref<SceneObject> FindGem(const UserReadGuard& user, int32_t slotId) {
    return user.Gem().ActiveGems().FirstOrDefault([slotId](const auto& gem) { return gem->GemInfo->SlotId == slotId; });
}

/// If the player's state doesn't contain a list of slots, the first ones are unlocked.
static bool IsLocked(const UserReadGuard& user, int32_t slotId) {
    if (const auto slots = user.Gem().ActivatedSlots()) return !slots.Contains(slotId);
    return user.Gem().ActiveGemsCount() - Features()->IsGemSlotsFixEnabled < slotId;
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

void GemSlotContext::TakeOut() {
    const auto settings = Features()->Unit;
    const auto gem = _gem;
    const auto level = gem->Level();
    const bool isNeverDestroyed = settings->LowLevelGemsExtractEnabled && level <= settings->LowGemsExtractLevel;
    const auto name = Localized(IsAttackGem(*gem) ? "popups-extractGemPopup-gemTypeColor-attack"
                                                        : "popups-extractGemPopup-gemTypeColor-defence",
                                      LocalizedText::TextOf(gem->Type()->Name), level);
    const auto question = Localized(
        isNeverDestroyed ? "popups-gems-extractingGemPopup-lowLevelGemInfo" : "popups-extractGemPopup-destroyGemAlert",
        name);
    const auto breakGem = [question, breakNow = Agreed(New<BreakGemCmd>(gem->Id))] {
        vantrel::Ask(Warning(question), breakNow);
    };
    const auto state = isNeverDestroyed
                           ? nullptr
                           : BuyAndUseItemParamsBuilder::Build(
                                 "popups-gems-extractingGemPopup-title",
                                 "popups-gems-extractingGemPopup-articleExplanation", [level](const auto& item) {
                                     const auto& data = item.GemRemovalData;
                                     return data && data->GemLevelFrom <= level && level <= data->GemLevelTo;
                                 });
    if (!state) return breakGem();
    state->Description = Localized("popups-gems-extractingGemPopup-articleExplanation", name);
    state->Use = [self = Ref(this), id = gem->Id](const auto& item) { self->Do(New<RemoveGemCmd>(id, item->Id)); };
    state->OtherText = Localized("forms-gems-extractingItem-buttonRemoveLabel");
    state->Other = breakGem;
    BuyAndUseItemParamsBuilder::Offer(state);
}

/// Removes the gem, or unlocks the slot.
void GemSlotContext::OnClick() {
    if (_gem) return TakeOut();
    if (!SlotLocked) return;
    const auto state = BuyAndUseItemParamsBuilder::Build(
        "popups-gems-unlockSlotPopup-title", "popups-gems-unlockSlotPopup-articleAttention-keyExist",
        [](const auto& item) { return item.ItemTypeId() == BlackMarketItemTypeId::SlotActivatorItems; });
    if (state) state->Use = [buy = Agreed(New<BuyGemSlotCmd>(_id))](const auto&) { buy(); };
    BuyAndUseItemParamsBuilder::Offer(state);
}

void GemsActivationControlContext::Refresh(const UserReadGuard& user) {
    GemsTabContext::Refresh(user);
    GemSlots->Fill<GemSlotContext>(GetSlotIds(), false, [&](auto& slot, int32_t id) { slot.SetSlot(user, id); });
}

void GemsActivationControlContext::OnGemSelected(const UserReadGuard& user, const Ref<SceneObject>& gem) {
    if (gem->Level() > GetLevelLimit(user)) return OfferLab(gem, gem->Level());
    const auto state = New<ActivateGemState>();
    state->Gem = gem;
    const auto slots = GetSlotIds().Where([&](int32_t id) { return !FindGem(user, id) && !IsLocked(user, id); });
    if (user.Gem().ActiveGems().Any([&](const auto& active) { return active->TypeId == gem->TypeId; })) {
        state->Info = Localized("popups-gems-activationGemPopup-attentionArticle-similarGemAlreadyActivated");
    } else if (slots.Count() == 0) {
        state->Info = Localized("popups-gems-activationGemPopup-noFreeSlot");
    } else {
        state->Info = Localized("popups-gems-activationGemPopup-attentionArticle");
        state->ButtonText = Localized("forms-gems-activationGemsControl-buttonActivateLabel");
        state->OnClick = Agreed(New<ActivateGemCmd>(gem->Id, slots[0]));
    }
    AppViewModel::Popups()->Open(PopupType::ActivateGemPopup, state);
}

void GemsCraftingControlContext::Refresh(const UserReadGuard& user) {
    GemsTabContext::Refresh(user);
    const auto limit = GetLevelLimit(user);
    int32_t pairs = 0;
    for (const auto& stack :
         user.Gem().Gems().GroupBy([](const auto& gem) { return gem->TypeId * 100 + gem->Level(); }))
        if (stack.Value[0]->Level() <= limit && GemWrapper::HasNextLevel(*stack.Value[0]))
            pairs += stack.Value.Count() / GemWrapper::GemsCountToUpgrade;
    CraftAllGemsEnabled.Set(pairs >= Features()->AllGemsCraftPairCount);
}

void GemsCraftingControlContext::OnGemSelected(const UserReadGuard& user, const Ref<SceneObject>& gem) {
    if (!GemWrapper::HasNextLevel(*gem))
        return ShowMessage("forms-gems-craftingGemsControl-conformationMessage-gemHasHighestLevel");
    if (gem->Level() > GetLevelLimit(user)) return OfferLab(gem, gem->Level() + 1);
    const auto equal = user.Gem().Gems().Where(
        [&](const auto& each) { return each->TypeId == gem->TypeId && each->Level() == gem->Level(); });
    _gemsForCrafting = equal.Take(GemWrapper::GemsCountToUpgrade).Select([](const auto& each) { return each->Id; });
    InsertedGemsCount.Set(_gemsForCrafting.Count());
    CraftingEnabled.Set(_gemsForCrafting.Count() == GemWrapper::GemsCountToUpgrade);
    GemToCraftInfo->Set(*gem);
    ResultGemInfo->Set(*gem->Type(), gem->Level() + 1);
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
