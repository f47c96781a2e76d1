#include "screens/bank/OfferButtons.h"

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
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

using Offers = List<Ref<UserPromotionOffer>>;

/// Returns the offer to show. A pack with a reward that the player can collect comes before all others. If all offers
/// are already bought, returns a pack with daily rewards, or null if there is none.
static Ref<UserPromotionOffer> GetOfferToShow(const Offers& offers) {
    const auto packWithReward = offers.FirstOrDefault([](const auto& offer) {
        return offer->RetentionData && UserPromotionWrapper::GetRetentionPackCurrentDayPrize(*offer);
    });
    if (packWithReward) return packWithReward;
    const auto top = UserPromotionOfferExtensions::GetTopPromotion(offers);
    return top ? top : offers.FirstOrDefault([](const auto& offer) { return offer->RetentionData != nullptr; });
}

static const char* GetCaption(BankTabType tab) {
    switch (tab) {
    case BankTabType::Buffs: return "forms-bank-tab-buffs";
    case BankTabType::Packages: return "forms-bank-tab-packages";
    case BankTabType::Topazes: return "forms-bank-tab-topazes";
    default: return "forms-bank-tab-offers";
    }
}

/// Returns a button that opens a tab of the shop. The button shows the picture and the end time of the tab's most
/// important offer, and how many offers are new.
static SideButton MakeTabButton(BankTabType tab, const Offers& offers) {
    const auto shownOffer = GetOfferToShow(offers);
    const auto icon = shownOffer ? OfferTexts::GetIcon(*shownOffer) : String("");
    // The later states mean that the player has started to buy the offer.
    const bool showsTime = shownOffer && shownOffer->StateId <= PromotionOfferStateId::IsRead;
    return {
        .Caption = GetCaption(tab),
        .Picture = icon == "" ? String("Pictures/Places/PriceTag") : icon,
        .OnClick = [tab] { AppViewModel::Forms()->Open(FormType::BankForm, FormNavigation::OpenTab(tab)); },
        .Amount =
            offers.Count([](const auto& offer) { return UserPromotionOfferExtensions::ShowCounterIndicator(*offer); }),
        .IsHighlighted =
            offers.Any([](const auto& offer) { return UserPromotionOfferExtensions::ShowSpecialIndicator(*offer); }),
        .Until = showsTime ? OfferTexts::GetShownEnd(*shownOffer) : std::nullopt};
}

/// Adds buttons for the shop's tabs that the server has selected for the main screen. Skips tabs without offers. Also
/// skips the tab for topazes if the player doesn't have the building of the generals.
static void AddTabs(List<SideButton>& buttons, const UserReadGuard& user) {
    const auto& settings = *Features()->PromotionOffers;
    if (settings.HideOffers || !settings.Tab->MainSceneIcons) return;
    const bool hasGenerals =
        user.Sector().HasActiveBuilding(BuildingTypeId::BuildingIdGeneralHeadquarters);
    int32_t addedCount = 0;
    for (const int32_t index : settings.Tab->MainSceneIcons) {  // `index` is a `BankTabType`
        // The first button is always allowed, even if the server sets the limit to 0.
        if (addedCount > 0 && addedCount >= settings.Tab->MainSceneIconsLimit) break;
        if (index == static_cast<int32_t>(BankTabType::Topazes) && !hasGenerals) continue;
        // Offers that contain topazes can be on other tabs too. Players without generals have no use for them.
        const auto offers = OfferPacksHelper::GetFilteredPromotions(user, index).Where([&](const auto& offer) {
            return hasGenerals || offer->VirtualCurrencyType != VirtualCurrencyType::Topazes;
        });
        if (offers.Count() == 0) continue;
        buttons.Add(MakeTabButton(static_cast<BankTabType>(index), offers));
        ++addedCount;
    }
}

using VipQuest = VipSupportQuestPrototypeId;

/// Returns the most important quest of the VIP support, or null if there is none. The VIP support is a personal agent
/// for some players. The agent's invitations, offers and gifts arrive as quests.
static Ref<QuestState> FindVipQuest(const UserReadGuard& user) {
    static constexpr int32_t ByPriority[] = {
        VipQuest::JoinVipSupport,      VipQuest::VipOfferPrototypeId, VipQuest::Anniversary,
        VipQuest::SecondAnniversary,   VipQuest::ThirdAnniversary,    VipQuest::Birthday,
        VipQuest::Inactivity7Rewards,  VipQuest::Inactivity14Rewards, VipQuest::Inactivity30Rewards,
        VipQuest::Inactivity60Rewards, VipQuest::Inactivity90Rewards};
    for (const int32_t id : ByPriority) {
        const auto quest = user.Quests().GetStateByPrototype(id);
        if (!quest) continue;
        // Only `VipOfferPrototypeId`, an offer of the VIP support, ends at its deadline. The invitation and the gifts
        // stay.
        const bool hasExpired = id == VipQuest::VipOfferPrototypeId && quest->TimeDeadline &&
                                *quest->TimeDeadline <= user.Normalization().Time();
        if (!hasExpired) return quest;
    }
    return nullptr;
}

/// Returns the key of the caption for the button that opens this invitation, offer or gift of the VIP support.
static const char* GetCaption(const QuestState& quest) {
    switch (quest.PrototypeId) {
    case VipQuest::JoinVipSupport: return "popups-vipSupport-icon-join";
    case VipQuest::VipOfferPrototypeId: return "popups-vipSupport-icon-vipOffer";
    case VipQuest::Birthday: return "popups-vipSupport-icon-birthday";
    case VipQuest::Anniversary:
    case VipQuest::SecondAnniversary:
    case VipQuest::ThirdAnniversary: return "popups-vipSupport-icon-anniversary";
    default: return "popups-vipSupport-icon-inactivity";
    }
}

/// Opens the popup with this invitation, offer or gift of the VIP support. Does nothing if the player has already taken
/// the gift.
static void OpenVipQuest(const UserRef<QuestState>& reference) {
    const auto quest = reference.Get(AppModel::ReadUser());
    if (!quest) return;
    auto popup = PopupType::VipQuestPopup;
    if (quest->PrototypeId == VipQuest::JoinVipSupport) popup = PopupType::VipJoinQuestPopup;
    if (quest->PrototypeId == VipQuest::VipOfferPrototypeId) popup = PopupType::VipOfferQuestPopup;
    AppViewModel::Popups()->Open(popup, New<QuestRewardPopupState>(reference));
}

/// Returns how many free packs with daily rewards the player can choose from. The player can take only one.
static int32_t GetFreePacksCount(const UserReadGuard& user) {
    const auto packs = user.Promotions().GetFreeRetentionPromotions();
    const auto isTaken = [](const auto& offer) { return offer->StateId == PromotionOfferStateId::Bought; };
    return packs.Any(isTaken) ? 0 : packs.Count();
}

/// Adds a button for each of the following, if the player can use it now: free packs, a message from the VIP support,
/// tabs of the shop with offers, and the VIP status.
void OfferButtons::AddTo(List<SideButton>& buttons, const UserReadGuard& user) {
    if (const int32_t count = GetFreePacksCount(user); count > 0)
        buttons.Add({.Caption = "mainScene-gifts",
                     .Picture = "Pictures/Rewards/Gift",
                     .OnClick = [] { AppViewModel::Forms()->Open(FormType::FreeRetentionPackForm); },
                     .Amount = count,
                     .IsReward = true});
    if (const auto quest = FindVipQuest(user)) {
        // The VIP support is a chat with the agent, so the button for the invitation shows a chat. The buttons for the
        // agent's offers and gifts show a crown (`Vip`).
        const bool isInvitation = quest->PrototypeId == VipQuest::JoinVipSupport;
        buttons.Add(
            {.Caption = GetCaption(*quest),
             .Picture = isInvitation ? "Pictures/Places/Chat" : "Pictures/Rewards/Vip",
             .OnClick = [quest = UserRef(user, quest)] { OpenVipQuest(quest); },
             .IsHighlighted = true,
             .Until = quest->PrototypeId == VipQuest::VipOfferPrototypeId ? quest->TimeDeadline : std::nullopt});
    }
    AddTabs(buttons, user);
    if (Features()->Vip->IsEnabled(user)) {
        const auto active = user.Vip().ActiveState();
        buttons.Add({.Caption = "mainScene-vip",
                     .Picture = "Pictures/Rewards/Vip",
                     .OnClick = [] { AppViewModel::Forms()->Open(FormType::VipStatusForm); },
                     .Until = active ? std::optional(active->EndTime) : std::nullopt,
                     .Level = user.Vip().VipLevel()});
    }
}

}
