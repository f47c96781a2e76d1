/*
 * Fills the main screen's shortcuts to the bank tabs, the free packs, the VIP status and the VIP
 * quest. Refresh rebuilds all of it from the user's state: GetTabs picks the tabs with their
 * offers, and each result becomes the Params of one PromotionButtonContext. Refresh also hands
 * MarkAsDirty to the timers, so an end time that passes leads to another refresh, as the
 * subscribed events do. The quest that FindVipQuest returns is kept in _vipQuest, which
 * OnVipQuestClick reads later, so a refresh must come before that click can open anything.
 */
#include "screens/bank/MainSceneOffersContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/BuildingTypeId.h"
#include "model/market/PromotionOfferSettings.h"
#include "model/market/UserPromotionOffer.h"
#include "model/market/UserPromotionOfferExtensions.h"
#include "model/market/UserVipData.h"
#include "model/market/VipWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestIds.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"
#include "screens/bank/OfferPacksHelper.h"
#include "screens/bank/OfferTexts.h"
#include "screens/forms/RewardStates.h"
#include "services/settings/SettingsManager.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

VANTREL_TYPE(PromotionButtonContext, SimpleContext, nullptr,
    FIELD(TabIndex), FIELD(HasSpecial), FIELD(NewCount), FIELD(Timer), METHOD(OnClick))
VANTREL_TYPE(MainSceneOffersContext, RefreshableContext, nullptr,
    FIELD(PromotionButtons), FIELD(FreePacksCount), FIELD(IsVipAvailable), FIELD(IsVipActive), FIELD(VipLevel),
    FIELD(VipTime), FIELD(HasVipQuest), FIELD(VipQuestName), FIELD(VipQuestTime), METHOD(OnFreePackClick),
    METHOD(OnVipClick), METHOD(OnVipQuestClick))

using Offers = List<Ref<UserPromotionOffer>>;

/// A prize that waits comes before anything that is for sale.
static Ref<UserPromotionOffer> GetFirst(const Offers& offers) {
    // RetentionData is tested first, so the prize is looked up only for offers that have this
    // data.
    const auto waiting = offers.FirstOrDefault([](const auto& offer) {
        return offer->RetentionData && UserPromotionWrapper::GetRetentionPackCurrentDayPrize(*offer);
    });
    return waiting ? waiting : UserPromotionOfferExtensions::GetTopPromotion(offers);
}

// The special mark and the count cover all offers of the tab, while the timer follows only the one
// that GetFirst picks. For example, three offers of which two pass ShowCounterIndicator give
// NewCount 2 but a single end time.
void PromotionButtonContext::Set(const Params& params) {
    const auto& offers = params.Offers;
    const auto first = GetFirst(offers);
    TabIndex.Set(params.TabIndex);
    HasSpecial.Set(
        offers.Any([](const auto& offer) { return UserPromotionOfferExtensions::ShowSpecialIndicator(*offer); }));
    NewCount.Set(
        offers.Count([](const auto& offer) { return UserPromotionOfferExtensions::ShowCounterIndicator(*offer); }));
    // GetFirst can return null, and the timer then gets no end time.
    Timer->Set(first ? OfferTexts::GetShownEnd(*first) : std::nullopt, DateFormatModes::Short, {}, params.OnExpired);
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
    const bool hasGenerals = user.Sector().HasActiveBuilding(BuildingTypeId::BuildingIdGeneralHeadquarters, 1, 1);
    for (const int32_t index : settings.Tab->MainSceneIcons) {
        // The limit counts added tabs, not visited ones. With a limit of 2 and three configured
        // tabs of which the first has no offers, the second and third both get a button. A limit
        // of 0 gives no buttons.
        if (tabs.Count() >= settings.Tab->MainSceneIconsLimit) break;
        if (index == static_cast<int32_t>(BankTabType::Topazes) && !hasGenerals) continue;
        // Offers in topazes can also be on other tabs, so they are filtered here as well. Without
        // the generals' building, a tab that holds nothing else ends up empty and gets no button.
        const auto offers = OfferPacksHelper::GetFilteredPromotions(user, index).Where([&](const auto& offer) {
            return hasGenerals || offer->VirtualCurrencyType != VirtualCurrencyType::Topazes;
        });
        if (offers.Count() > 0) tabs.Add({index, offers, onExpired});
    }
    return tabs;
}

using VipQuest = VipSupportQuestPrototypeId;

/// The invitation to the support for important players, or what it has for this one.
static Ref<QuestState> FindVipQuest(const UserReadGuard& user) {
    static constexpr int32_t ByImportance[] = {
        VipQuest::JoinVipSupport,     VipQuest::VipOfferPrototypeId, VipQuest::Anniversary,
        VipQuest::SecondAnniversary,  VipQuest::ThirdAnniversary,    VipQuest::Birthday,
        VipQuest::Inactivity7Rewards, VipQuest::Inactivity14Rewards, VipQuest::Inactivity30Rewards,
        VipQuest::Inactivity60Rewards, VipQuest::Inactivity90Rewards};
    // The first match wins, so the order of the array is the priority. An expired VIP offer is
    // passed over instead of ending the search, which lets a birthday quest behind it show up.
    for (const int32_t id : ByImportance) {
        const auto quest = user.Quests().GetStateByPrototype(id);
        // The deadline itself already counts as over, so a refresh at exactly that time drops the
        // offer. Deadlines of other quests are ignored here.
        const bool isOver = id == VipQuest::VipOfferPrototypeId && quest && quest->TimeDeadline &&
                            *quest->TimeDeadline <= user.Normalization().Time();
        if (quest && !isOver) return quest;
    }
    return nullptr;
}

static const char* NameOf(const QuestState& quest) {
    switch (quest.PrototypeId) {
        case VipQuest::JoinVipSupport: return "popups-vipSupport-icon-join";
        case VipQuest::VipOfferPrototypeId: return "popups-vipSupport-icon-vipOffer";
        case VipQuest::Birthday: return "popups-vipSupport-icon-birthday";
        case VipQuest::Anniversary:
        case VipQuest::SecondAnniversary:
        case VipQuest::ThirdAnniversary: return "popups-vipSupport-icon-anniversary";
        // Of the quests in ByImportance, only the inactivity rewards get here. A new kind added to
        // that array would also get this text unless it has its own case.
        default: return "popups-vipSupport-icon-inactivity";
    }
}

void MainSceneOffersContext::Refresh(const UserReadGuard& user) {
    PromotionButtons->Set(GetTabs(user, {this, &MainSceneOffersContext::MarkAsDirty}));
    const auto packs = user.Promotions().GetFreeRetentionPomotions();
    const auto isTaken = [](const auto& offer) { return offer->StateId == PromotionOfferStateId::Bought; };
    // Only one pack may be chosen, so a single bought one hides the rest: three packs give 3, but
    // 0 as soon as one of them is bought.
    FreePacksCount.Set(packs.Any(isTaken) ? 0 : packs.Count());

    IsVipAvailable.Set(AppModel::Settings().Features()->Vip->IsEnabled(user));
    VipLevel.Set(user.Vip().VipLevel());
    const auto active = user.Vip().ActiveState();
    IsVipActive.Set(active != nullptr);
    VipTime->Set(active ? std::optional(active->EndTime) : std::nullopt, DateFormatModes::Short, {.IgnoreWeeks = true},
                 {this, &MainSceneOffersContext::MarkAsDirty});
    // Must be set before the lines below, which read the quest back through this reference.
    _vipQuest = UserRef(user, FindVipQuest(user));
    HasVipQuest.Set(!_vipQuest.IsNull());
    const auto& quest = _vipQuest.Get(user);
    // Without a quest the old name stays, so HasVipQuest decides whether the name means anything.
    if (quest) VipQuestName.SetLocalizedValue(NameOf(*quest));
    // Only the VIP offer shows its deadline, in line with FindVipQuest, where no other quest
    // expires.
    VipQuestTime->Set(quest && quest->PrototypeId == VipQuest::VipOfferPrototypeId ? quest->TimeDeadline : std::nullopt,
                      DateFormatModes::Short, {}, {this, &MainSceneOffersContext::MarkAsDirty});
}

void MainSceneOffersContext::OnFreePackClick() { AppViewModel::Forms()->Open(FormType::FreeRetentionPackForm); }
void MainSceneOffersContext::OnVipClick() { AppViewModel::Forms()->Open(FormType::VipStatusForm); }

void MainSceneOffersContext::OnVipQuestClick() {
    // The quest is looked up again at the click, because it may have gone since the last refresh.
    // The click then does nothing.
    const auto quest = _vipQuest.Get(AppModel::ReadUserOrUseCurrent());
    if (!quest) return;
    const auto popup = [&] {
        switch (quest->PrototypeId) {
        case VipQuest::JoinVipSupport: return PopupType::VipJoinQuestPopup;
        case VipQuest::VipOfferPrototypeId: return PopupType::VipOfferQuestPopup;
        default: return PopupType::VipQuestPopup;
        }
    }();
    AppViewModel::Popups()->Open(popup, New<QuestRewardPopupState>(_vipQuest));
}

}
