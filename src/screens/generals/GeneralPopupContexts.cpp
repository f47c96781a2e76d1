#include "screens/generals/GeneralPopupContexts.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/config/StaticGeneralsData.h"
#include "model/config/StaticMonsterData.h"
#include "model/economy/ShopWrapper.h"
#include "model/heroes/GeneralIds.h"
#include "model/heroes/GeneralRevivalCommands.h"
#include "model/heroes/GeneralTypeInfo.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/MonsterCommands.h"
#include "model/heroes/MonsterWrapper.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemTypeId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/UserPromotionOffer.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "screens/bank/OfferPacksHelper.h"
#include "screens/boosts/BoostState.h"
#include "screens/boosts/BoostsHelper.h"
#include "screens/forms/BankStates.h"
#include "screens/purchase/MiniBankHelper.h"
#include "services/text/FormatHelper.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(GeneralActivityPopupContext, PopupContextBase,
    FIELD(Title), FIELD(General), FIELD(Reward), METHOD(ClosePopup))
VANTREL_TYPE(GeneralSkillLevelUpPopupContext, PopupContextBase, FIELD(GeneralName), FIELD(Skill), METHOD(ClosePopup))
VANTREL_TYPE(GeneralBusyPopupContext, PopupContextRefreshableBase,
    FIELD(General), FIELD(Price), FIELD(IsAvailableInPack), METHOD(TryOpenBankOffer), METHOD(OnRevive),
    METHOD(ClosePopup))
VANTREL_TYPE(GeneralsEventRewardItem, Context, FIELD(Rank), FIELD(Reward))
VANTREL_TYPE(GeneralsEventInfoPopupContext, PopupContextRefreshableBase, FIELD(Rewards))
VANTREL_TYPE(RefreshGeneralEnergyPopupContext, PopupContextRefreshableBase,
    FIELD(Title), FIELD(Price), FIELD(FullRefreshTime), METHOD(OnRefreshClick), METHOD(ClosePopup))

/// Shows what has happened to a general, for example a new level. During some events, the player gets a reward for each
/// general who reaches the highest level. The popup then shows this reward, too.
void GeneralActivityPopupContext::Set() {
    const auto user = AppModel::ReadUser();
    const auto general = user.Generals().Get(CurrentState()->GeneralId);
    General->Set(user, general);
    // `Feeding` means that the general has just reached a new level.
    const bool hasReachedMaxLevel =
        general && General->IsMaxLevel && CurrentState()->InfoState == GeneralInfoState::Feeding;
    const bool isRewarded = hasReachedMaxLevel && user.GlobalEvents().GetActiveLevelUpGeneralsEvents().Count() > 0;
    if (isRewarded)
        Reward->Set(
            StaticData::Current()->GeneralsData->RankInfos[static_cast<int32_t>(general->Rank)]->MaxLevelReward);
    Title.SetLocalizedValue(Format("popups-generalsActivity-{0}", CurrentState()->InfoState));
}

void GeneralSkillLevelUpPopupContext::Set() {
    const auto user = AppModel::ReadUser();
    const auto general = user.Generals().Get(CurrentState()->GeneralId);
    if (!general) return;
    GeneralName.Set(GeneralsHelper::GetGeneralName(general->TypeId));
    for (const auto& skill : GeneralSkillContext::GetParams(user, *general))
        if (skill.SkillType == CurrentState()->ChangedSkillType) Skill->Set(skill);
}

static Ref<UserPromotionOffer> FindRevivalOffer(const UserReadGuard& user) {
    const auto items = StaticData::Current()->BlackMarketData->BlackMarketItemsByTypeId().GetValueOrDefault(
        BlackMarketItemTypeId::GeneralUnfreezeItems);
    return items ? OfferPacksHelper::GetFilteredOfferWithBmi(user, items.Select(&BlackMarketItem::Id)) : nullptr;
}

void GeneralBusyPopupContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Generals().OnChanged);
    Subscriber.Enable(user.Promotions().OnChanged);
    Subscriber.EnableOnNormalized(user);
}

/// Shows how the player can revive a dead general: with an item that the player owns, with an offer or with gold. When
/// the general is alive again, closes the popup and calls `OnAvailableCallback`.
void GeneralBusyPopupContext::Refresh(const UserReadGuard& user) {
    const auto general = user.Generals().Get(CurrentState->GeneralId);
    if (general && general->IsDead()) {
        General->Set(user, general);
        const auto revivesGenerals = [](const BlackMarketItem& item) { return item.GeneralReviveBoostData != nullptr; };
        HasReviveItems = user.BlackMarket().GetItemsCount(revivesGenerals) > 0;
        IsAvailableInPack.Set(FindRevivalOffer(user) != nullptr);
        Price->SetPrice(user.Shop().GetGeneralRevivePrice(general->Id));
        Price->Visibility.Set(!HasReviveItems);
        return;
    }
    const auto state = CurrentState;
    ClosePopup();
    if (general) state->OnAvailableCallback.SafeInvoke();
}

void GeneralBusyPopupContext::OnRevive() {
    if (HasReviveItems) {
        const auto revival = BoostState::ForGeneral(CurrentState->GeneralId, CurrentState->OnAvailableCallback);
        ClosePopup();
        return BoostsHelper::OpenBoostForm(revival);
    }
    // The purchase closes the popup, so Refresh() won't call `OnAvailableCallback`.
    Buy(Price->Resources()->Clone(),
        New<ReviveGeneralCmd>(CurrentState->GeneralId)->BlockUi()->IfOk(CurrentState->OnAvailableCallback));
}

void GeneralBusyPopupContext::TryOpenBankOffer() {
    const auto user = AppModel::ReadUser();
    const auto offer = FindRevivalOffer(user);
    if (!offer) return;
    ClosePopup();
    AppViewModel::Forms()->Open(New<BankState>(UserRef(user, offer)));
}

void GeneralsEventRewardItem::Set(const UserReadGuard& user, GeneralRank rank) {
    Rank.Set(GeneralsHelper::GetStars(rank));
    Reward->Set(user.GlobalEvents().GetPrizeForGeneralsEvent(rank));
}

void GeneralsEventInfoPopupContext::Refresh(const UserReadGuard& user) {
    Rewards->Set(user,
                 StaticData::Current()->GeneralsData->Ranks().Select([](int32_t rank) { return GeneralRank{rank}; }));
}

/// Shows the price for refilling the energy that generals need to attack monsters, and how long the player has to wait
/// without paying. Closes the popup when the energy is full. If the player came from the map, then continues with the
/// attack.
void RefreshGeneralEnergyPopupContext::Refresh(const UserReadGuard& user) {
    const auto& data = *StaticData::Current()->MonsterData;
    const auto energy = user.Generals().Monsters().EnergyPoints();
    const auto missingEnergy = data.MaxEnergyPoints - energy;
    const bool isEnoughForAttack = energy >= data.MonsterHitPrice;
    Title.SetLocalizedValue(isEnoughForAttack ? "popups-generalEnergy-enough" : "popups-generalEnergy-title");
    Price->SetPrice(data.EnergyRefillPrice);
    if (missingEnergy > 0) {
        FullRefreshTime.Set(FormatHelper::GetDateTimeString(TimeSpan::FromHours(missingEnergy / data.EnergyPerHour),
                                                            DateFormatModes::ThreeValues));
        return;
    }
    const auto state = CurrentState;
    ClosePopup();
    if (state->FromGlobalMap) state->OnOkCallBack.SafeInvoke();  // the player selects a general for the attack
}

void RefreshGeneralEnergyPopupContext::OnRefreshClick() {
    MiniBankHelper::ValidatePurchase(
        {.Price = StaticData::Current()->MonsterData->EnergyRefillPrice->Clone(),
         .OnOkCallback = [onOk = CurrentState->OnOkCallBack] {
             New<RefillEnergyCmd>()->IfOk([onOk](const auto&) { onOk.SafeInvoke(); })->BlockUi()->Execute();
         }});
    ClosePopup();
}

}
