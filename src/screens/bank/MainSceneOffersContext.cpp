#include "screens/bank/MainSceneOffersContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/BuildingTypeId.h"
#include "model/market/PromotionOfferSettings.h"
#include "model/market/UserPromotionOffer.h"
#include "model/market/UserPromotionOfferExtensions.h"
#include "model/market/UserVipData.h"
#include "model/market/VipWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestIds.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "screens/bank/OfferTexts.h"
#include "screens/forms/RewardStates.h"
#include "screens/rules/OfferPacksHelper.h"
#include "services/settings/FeatureSettings.h"
#include "services/settings/SettingsManager.h"
#include "services/settings/features/ShopSettings.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

VANTREL_TYPE(PromotionButtonContext, SimpleContext, nullptr,
    FIELD(TabIndex), FIELD(HasSpecial), FIELD(NewCount), FIELD(Timer), METHOD(OnClick))
VANTREL_TYPE(MainSceneOffersContext, RefreshableContext, nullptr,
    FIELD(PromotionButtons), FIELD(FreePacksCount), FIELD(IsVipAvailable), FIELD(IsVipActive), FIELD(VipLevel),
    FIELD(VipTime), FIELD(HasVipQuest), METHOD(OnFreePackClick), METHOD(OnVipClick), METHOD(OnVipQuestClick))

using Offers = List<Ref<UserPromotionOffer>>;

/// A prize that waits comes before anything that is for sale.
static Ref<UserPromotionOffer> GetFirst(const Offers& offers) {
    const auto waiting = offers.FirstOrDefault([](const auto& offer) {
        return offer->RetentionData && UserPromotionWrapper::GetRetentionPackCurrentDayPrize(*offer);
    });
    return waiting ? waiting : UserPromotionOfferExtensions::GetTopPromotion(offers);
}

void PromotionButtonContext::Set(const Params& params) {
    const auto& offers = params.Offers;
    const auto first = GetFirst(offers);
    TabIndex.Set(params.TabIndex);
    HasSpecial.Set(
        offers.Any([](const auto& offer) { return UserPromotionOfferExtensions::ShowSpecialIndicator(*offer); }));
    NewCount.Set(
        offers.Count([](const auto& offer) { return UserPromotionOfferExtensions::ShowCounterIndicator(*offer); }));
    Timer->Set(first ? OfferTexts::GetShownEnd(*first) : std::nullopt, DateFormatModes::Short, false, params.OnExpired);
}

void PromotionButtonContext::OnClick() {
    AppViewModel::Forms()->Open(FormType::BankForm, FormNavigation::OpenTab(TabIndex));
}

void MainSceneOffersContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Promotions().OnChanged);
    Subscriber.Enable(user.Vip().VipActiveStateChanged);
    Subscriber.Enable(user.Vip().VipLevelChanged);
    Subscriber.Enable(user.Quests().StatesChanged);
}

/// Tabs that the server wants there, as far as they have something.
static List<PromotionButtonContext::Params> GetTabs(const UserReadGuard& user, const Action<>& onExpired) {
    auto tabs = List<PromotionButtonContext::Params>::New();
    const auto& settings = *AppModel::Settings().Features()->PromotionOffers;
    if (settings.HideOffers || !settings.Tab->MainSceneIcons) return tabs;
    for (const int32_t index : settings.Tab->MainSceneIcons) {
        if (tabs.Count() >= settings.Tab->MainSceneIconsLimit) break;
        if (index == static_cast<int32_t>(BankTabType::Topazes) &&
            !user.Sector().HasActiveBuilding(BuildingTypeId::BuildingIdGeneralHeadquarters, 1, 1))
            continue;
        const auto offers = OfferPacksHelper::GetFilteredPromotions(user, index);
        if (offers.Count() > 0) tabs.Add({index, offers, onExpired});
    }
    return tabs;
}

/// The invitation to the support for important players, or what it has for this one.
static Ref<QuestState> FindVipQuest(const UserReadGuard& user) {
    for (int32_t id = VipSupportQuestPrototypeId::JoinVipSupport; id <= VipSupportQuestPrototypeId::ThirdAnniversary;
         ++id)
        if (const auto quest = user.Quests().GetStateByPrototype(id)) return quest;
    return nullptr;
}

void MainSceneOffersContext::Refresh(const UserReadGuard& user) {
    PromotionButtons->Set(GetTabs(user, {this, &MainSceneOffersContext::MarkAsDirty}));
    const auto packs = user.Promotions().GetFreeRetentionPomotions();
    const auto isTaken = [](const auto& offer) { return offer->StateId == PromotionOfferStateId::Bought; };
    FreePacksCount.Set(packs.Any(isTaken) ? 0 : packs.Count());

    IsVipAvailable.Set(AppModel::Settings().Features()->Vip->IsEnabled(user));
    VipLevel.Set(user.Vip().VipLevel());
    const auto active = user.Vip().ActiveState();
    IsVipActive.Set(active != nullptr);
    VipTime->Set(active ? std::optional(active->EndTime) : std::nullopt, DateFormatModes::Short, true,
                 {this, &MainSceneOffersContext::MarkAsDirty});
    _vipQuest = UserRef(user, FindVipQuest(user));
    HasVipQuest.Set(!_vipQuest.IsNull());
}

void MainSceneOffersContext::OnFreePackClick() { AppViewModel::Forms()->Open(FormType::FreeRetentionPackForm); }
void MainSceneOffersContext::OnVipClick() { AppViewModel::Forms()->Open(FormType::VipStatusForm); }

void MainSceneOffersContext::OnVipQuestClick() {
    if (_vipQuest.IsNull()) return;
    const bool isInvitation =
        _vipQuest.Get(AppModel::ReadUserOrUseCurrent())->PrototypeId == VipSupportQuestPrototypeId::JoinVipSupport;
    AppViewModel::Popups()->Open(isInvitation ? PopupType::VipJoinQuestPopup : PopupType::VipQuestPopup,
                                 New<QuestRewardPopupState>(_vipQuest));
}

}
