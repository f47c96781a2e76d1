#include "screens/scene/AutoOpenQueries.h"

#include <algorithm>

#include "core/AppModel.h"
#include "engine/input/TapGuard.h"
#include "model/economy/FutureCityWrapper.h"
#include "model/market/BluelightWrapper.h"
#include "model/market/DailyRewardWrapper.h"
#include "model/market/PromotionOfferSettings.h"
#include "model/market/UserBluelightData.h"
#include "model/market/UserPromotionOffer.h"
#include "model/market/UserPromotionOfferExtensions.h"
#include "model/messages/MessageWrapper.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestIds.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/settings/ClientSettings.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
#include "model/settings/ShopSettings.h"
#include "net/ServerTimeManager.h"
#include "screens/bank/OfferPacksHelper.h"
#include "screens/features/FutureCityContexts.h"
#include "screens/forms/BankStates.h"
#include "screens/forms/MailStates.h"
#include "screens/forms/NoticeStates.h"
#include "screens/forms/RewardStates.h"
#include "screens/forms/VipStates.h"
#include "screens/quests/QuestsHelper.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/tournaments/GlobalEventsHelper.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

using Type = AutoOpenItemType;
using Offers = List<Ref<UserPromotionOffer>>;
using Offer = Ref<UserPromotionOffer>;

static constexpr int32_t LastTutorialWizardId = 11;  // the later wizards explain single features

/// Opens the news. Returns false if there are none, or if the player is still too new for them.
static bool OpenNews(const UserReadGuard& user) {
    const auto mode = Features()->GlobalMessageShowMode;
    const auto age = AppModel::ServerTime().UtcNow() - user.Stats().RegistrationTime();
    if (user.Experience().Level() < mode->MinLevel ||
        static_cast<int32_t>(age.TotalDays()) < mode->DaysAfterRegistration)
        return false;
    const auto message = user.Messages().GetShowingMessage();
    if (message) AppViewModel::Forms()->Open(New<NewsState>(message.Message));
    return static_cast<bool>(message);
}

/// Members of the VIP support can chat with an employee of the game. Opens the quest that invites the player to join.
/// Returns false if the player doesn't have this quest.
static bool InviteToVipSupport(const UserReadGuard& user) {
    const auto quest = user.Quests().GetStateByPrototype(VipSupportQuestPrototypeId::JoinVipSupport);
    if (quest)
        AppViewModel::Popups()->Open(PopupType::VipJoinQuestPopup, New<QuestRewardPopupState>(UserRef(user, quest)));
    return quest != nullptr;
}

static bool OpenRetentionPack(const UserReadGuard& user, const Offer& offer) {
    if (offer) AppViewModel::Forms()->Open(New<RetentionPackState>(UserRef(user, offer)));
    return offer != nullptr;
}

/// Opens the shop for gold and shows the best offer there. Returns false if the shop has no tab for any of the offers.
static bool OpenBank(const UserReadGuard& user, const Offers& offers) {
    if (Features()->PromotionOffers->HideOffers) return false;
    const auto offer = UserPromotionOfferExtensions::GetTopPromotion(offers.Where([](const auto& each) {
        return UserPromotionOfferExtensions::IsTabAvailableInBank(*each);
    }));
    if (offer) AppViewModel::Forms()->Open(New<BankState>(UserRef(user, offer)));
    return offer != nullptr;
}

/// A retention pack is an offer that gives the player one prize a day. Returns true if the player has bought this pack
/// and hasn't taken today's prize yet.
static bool HasPrize(const UserPromotionOffer& offer) {
    return UserPromotionWrapper::GetRetentionPackCurrentDayPrize(offer) != nullptr;
}

/// A retention pack is an offer that gives the player one prize a day. Some packs cost nothing. Returns the oldest of
/// these free packs, or null if today's prize of this pack is already taken. Newer free packs aren't checked.
static Offer FindFreePack(const UserReadGuard& user) {
    const auto packs = user.Promotions().GetFreeRetentionPromotions();
    const auto oldest = std::min_element(packs.begin(), packs.end(), [](const Offer& a, const Offer& b) {
        return a->GivenTime != b->GivenTime ? a->GivenTime < b->GivenTime : a->OfferId > b->OfferId;
    });
    if (oldest == packs.end()) return nullptr;
    // A free pack is `Bought` after the player has accepted it.
    const bool isPrizeTaken = (*oldest)->StateId == PromotionOfferStateId::Bought && !HasPrize(**oldest);
    return isPrizeTaken ? nullptr : *oldest;
}

Offer AutoOpenQueries::FindTrigger(const UserReadGuard& user) {
    const auto offers = user.Promotions().GetActivePromotions(
        PromotionOfferTypeId::Trigger,
        [](const UserPromotionOffer& offer) { return offer.StateId == PromotionOfferStateId::New; });
    const auto latest = std::max_element(offers.begin(), offers.end(),
                                         [](const Offer& a, const Offer& b) { return a->GivenTime < b->GivenTime; });
    return latest == offers.end() ? nullptr : *latest;
}

bool AutoOpenQueries::OpenTriggerSync() {
    Ref<TriggerState> state;
    {  // release the player's state before the popup opens, because this takes long
        const auto user = AppModel::ReadUser();
        if (const auto offer = FindTrigger(user)) state = New<TriggerState>(UserRef(user, offer));
    }
    if (!state) return false;
    TapGuard::OnScreenChange(TapGuard::Change::Risky);  // ignores taps for a moment, so that nobody buys by mistake
    AppViewModel::ModalPopups()->OpenSync(state);
    return true;
}

static bool OpenTrigger(const UserReadGuard& user) {
    const auto offer = AutoOpenQueries::FindTrigger(user);
    if (offer) AppViewModel::ModalPopups()->Open(New<TriggerState>(UserRef(user, offer)));
    return offer != nullptr;
}

/// Opens today's reward for new players. Returns false if there is none, or if the player has already seen it.
static bool OpenDailyReward(const UserReadGuard& user) {
    const auto scene = MainSceneManager::Scene();
    if (!user.DailyReward().IsNoviceProgramActive() || !scene->DailyRewards->HasNewReward(user)) return false;
    AppViewModel::Forms()->Open(New<VipStatusState>(VipStatusTab::NoviceDailyReward));
    return true;
}

/// Players who pay during the event `Bluelight` get chests. Opens the popup with the chests that the player hasn't seen
/// yet. Returns false if there are none.
static bool OpenBluelight(const UserReadGuard& user) {
    if (!user.Bluelight().States().Any([](const auto& state) { return !state->ObtainedBonusIds.IsNullOrEmpty(); }))
        return false;
    AppViewModel::Popups()->Open(PopupType::BlueLightPopup, New<BlueLightState>());
    return true;
}

/// Opens the free gift that expires first. Returns false if there is none.
static bool OpenFreeGift(const UserReadGuard& user) {
    const auto gift = GlobalEventsHelper::GetPromoGifts(user).FindMin([](const Offer& each) {
        return each->ValidTillClient().value_or(DateTime::MaxValue());
    });
    if (gift)
        AppViewModel::Popups()->Open(PopupType::PromoGiftRewardPopup, New<PromoGiftRewardState>(UserRef(user, gift)));
    return gift != nullptr;
}

/// The future city is a second part of the base for advanced players. Opens the popup where the player can unlock it.
/// Returns false if the player doesn't meet all requirements yet, or has already unlocked the city.
static bool OfferFutureCity(const UserReadGuard& user) {
    if (!Features()->FutureCity->Enabled || user.FutureCity().FutureCityAvailable() ||
        !FutureCityRequirement::AreAllReached(user))
        return false;
    AppViewModel::ModalPopups()->Open(PopupType::FutureCityRequirementsPopup);
    return true;
}

/// Opens the popup or screen of this type. Returns false if it has nothing to show now. A retention pack is an offer
/// that gives the player one prize a day.
static bool TryOpen(const UserReadGuard& user, Type type) {
    const auto& promotions = user.Promotions();
    // Beginners see only the offers that were triggered by something they did.
    const bool allowsOffers = QuestsHelper::CheckAutoOpenPromotionConditions(user);
    switch (type) {
    case Type::DeepLinkQuery: return false;  // links from outside the game are opened elsewhere
    case Type::News: return OpenNews(user);
    case Type::VipSupportJoin: return InviteToVipSupport(user);
    case Type::RetentionPackReward:
        return allowsOffers && OpenRetentionPack(user, OfferPacksHelper::GetOfferWithLatestDay(
                                                           promotions.GetRetentionPromotions(HasPrize)));
    case Type::FreeRetentionPack: return allowsOffers && OpenRetentionPack(user, FindFreePack(user));
    case Type::DailyReward: return OpenDailyReward(user);
    case Type::RetentionPack:
        return allowsOffers &&
               OpenBank(user, promotions.GetRetentionPromotions([](const UserPromotionOffer& offer) {
                   return offer.StateId != PromotionOfferStateId::Bought;
               }));
    case Type::Trigger: return OpenTrigger(user);
    case Type::Discount:
        return allowsOffers &&
               OpenBank(user, promotions.GetActivePromotions(PromotionOfferTypeId::AggressiveDiscounts));
    case Type::Bluelight: return OpenBluelight(user);
    case Type::BankPackage:
        return allowsOffers && OpenBank(user, promotions.GetActivePromotions(PromotionOfferTypeId::BankPackages));
    case Type::FreeGiftReward: return OpenFreeGift(user);
    case Type::FutureCityRequirementsPopup: return OfferFutureCity(user);
    }
    return false;
}

/// Sorts the types by the priorities that the server has sent. The lowest priority comes first. If a type has no
/// priority, its number in the enum is used instead. Doesn't sort if the server has sent no priorities at all.
static std::vector<Type> Order(std::vector<Type> types, const Dictionary<int32_t, int32_t>& priorities) {
    if (!priorities || priorities.Count() == 0) return types;
    std::stable_sort(types.begin(), types.end(), [&](Type a, Type b) {
        const auto priorityOf = [&](Type type) {
            const auto number = static_cast<int32_t>(type);
            return priorities.ContainsKey(number) ? priorities[number] : number;
        };
        return priorityOf(a) < priorityOf(b);
    });
    return types;
}

/// Returns a queue of the popups and screens that may open after the start of the game. The server's settings decide
/// their order.
AutoOpenQueries AutoOpenQueries::First() {
    const auto settings = Features()->PromotionOffers->AutoOpen;
    AutoOpenQueries queries;
    queries._waiting = Order({Type::News, Type::VipSupportJoin, Type::RetentionPackReward, Type::FreeRetentionPack,
                              Type::DailyReward, Type::RetentionPack, Type::Trigger, Type::Discount, Type::Bluelight,
                              Type::BankPackage, Type::FreeGiftReward, Type::FutureCityRequirementsPopup},
                             settings ? settings->FirstOpenPriorityByType : nullptr);
    std::reverse(queries._waiting.begin(), queries._waiting.end());  // `OpenNext` begins with the last element
    return queries;
}

/// The server's settings decide the order of the offers.
AutoOpenQueries AutoOpenQueries::Delayed() {
    const auto settings = Features()->PromotionOffers->AutoOpen;
    AutoOpenQueries queries;
    queries._waiting = Order({Type::RetentionPackReward, Type::FreeRetentionPack, Type::RetentionPack, Type::Trigger,
                              Type::Discount, Type::BankPackage},
                             settings ? settings->DelayedOpenPriorityByType : nullptr);
    std::reverse(queries._waiting.begin(), queries._waiting.end());  // `OpenNext` begins with the last element
    return queries;
}

bool AutoOpenQueries::IsAllowed(const UserReadGuard& user) {
    return user.Quests().IsWizardCompleted(LastTutorialWizardId);
}

std::optional<AutoOpenItemType> AutoOpenQueries::OpenNext(const UserReadGuard& user) {
    while (!_waiting.empty()) {
        const auto type = _waiting.back();
        _waiting.pop_back();
        if (!TryOpen(user, type)) continue;
        TapGuard::OnScreenChange(TapGuard::Change::Risky);
        return type;
    }
    return {};
}

}
