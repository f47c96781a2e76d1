/*
 * Gathers the running, upcoming and finished events of a player, counts them, and picks the single
 * one to present. The pick goes through stages of falling priority, and within a stage the
 * candidate with the earliest time wins. Candidates carry a function that builds their item, so an
 * item is made only for the winner. Everything is read through the caller's user guard, which
 * those functions refer to and must not outlive. A separate calculation turns a value and a list
 * of thresholds into a progress fraction.
 */
#include "screens/rules/GlobalEventsHelper.h"

#include <algorithm>

#include "core/AppModel.h"
#include "model/alliance/AllianceMissionData.h"
#include "model/alliance/AllianceMissionWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/market/BluelightWrapper.h"
#include "model/market/PromotionOfferSettings.h"
#include "model/market/UserBluelightData.h"
#include "model/market/UserPromotionOffer.h"
#include "model/market/UserPromotionWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/GlobalEvent.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/quests/TournamentStatsType.h"
#include "screens/rules/QuestsFilterHelper.h"
#include "screens/rules/TournamentHelper.h"
#include "screens/tournaments/EventItems.h"
#include "services/settings/FeatureSettings.h"
#include "services/settings/SettingsManager.h"

namespace vantrel {

using Item = Ref<GlobalEventSelectorItemContextBase>;

// Both bounds belong to the active period: a discount that starts or expires exactly now is
// Active.
GlobalEventState GlobalEventsHelper::GetDiscountEventState(const UserReadGuard& user, const Discount& discount) {
    const auto now = user.Normalization().Time();
    return discount.ExpirationTime < now ? GlobalEventState::Finished
           : discount.StartTime > now    ? GlobalEventState::Teaser
                                         : GlobalEventState::Active;
}

// Finished discounts are dropped, so what remains is either active or still to come.
// GetGlobalEventData relies on this in its last stage.
List<Ref<const Discount>> GlobalEventsHelper::GetDiscounts(const UserReadGuard& user) {
    const auto stateOf = [&](const auto& discount) { return GetDiscountEventState(user, *discount); };
    return user.GlobalEvents()
        .StaticDiscounts->GetAll()
        .Where([&](const auto& discount) { return stateOf(discount) != GlobalEventState::Finished; })
        .OrderBy([&](const auto& discount) {
            const auto state = stateOf(discount);
            // Sorts by state first, then by the next moment that matters: the start for a teaser,
            // the expiration for an active discount.
            return std::tuple(state, state == GlobalEventState::Teaser ? discount->StartTime : discount->ExpirationTime);
        });
}

// Keeps events whose start is known and still ahead. Those without TeaserData are only for members
// of an alliance that is not being deleted.
List<Ref<const GlobalEvent>> GlobalEventsHelper::GetTeasers(const UserReadGuard& user) {
    const auto& all = user.GlobalEvents().UpcomingGlobalEventQuests();
    if (!all) return List<Ref<const GlobalEvent>>::New();
    const bool hasAlliance = user.Alliance().HasAlliance() && !user.Alliance().DeletionInProgress();
    return all.Where([&](const auto& event) {
        const auto begin = event->DateFilter ? event->DateFilter->DateFrom : std::nullopt;
        // Requiring begin also guarantees that DateFilter and DateFrom are set, which lets
        // GetGlobalEventData dereference them unchecked.
        return (event->TeaserData || hasAlliance) && begin && *begin > user.Normalization().Time();
    });
}

List<Ref<UserPromotionOffer>> GlobalEventsHelper::GetPromoGifts(const UserReadGuard& user) {
    return user.Promotions().GetPromotions().Where(
        [](const auto& offer) { return offer->TypeId == PromotionOfferTypeId::FreeGift && offer->IsActive(); });
}

// The last completed mission takes precedence over the current one until its outro has been shown,
// provided its total progress reached 1. A player without a record for that mission gets the
// current one instead.
Ref<AllianceMission> GlobalEventsHelper::GetAllianceMissionToShow(const UserReadGuard& user) {
    const auto& alliance = user.Alliance();
    if (!alliance.HasAlliance()) return nullptr;
    const auto& missions = alliance.Missions();
    const auto completed = missions.GetAllianceMissions().LastOrDefault(
        [](const auto& mission) { return mission->MissionState == AllianceMissionState::Completed; });
    if (completed && missions.GetAllProgress(*completed) >= 1) {
        const auto seen = missions.GetUserAllianceMission(alliance.Id(), completed->Id);
        if (seen && seen->State != AllianceMissionState::OutroShown) return completed;
    }
    return missions.GetCurrentMission();
}

namespace {

/// An event that may be shown on the main screen until its end.
struct Candidate {
    // The sort key, smallest first. In the last stage of GetGlobalEventData it holds a start time
    // instead.
    DateTime End;
    Func<Item()> Make;
};

template <class TItem, class TData>
Func<Item()> Show(const UserReadGuard& user, const TData& data) {
    // The data is copied because loop variables and temporaries are gone by the time the function
    // runs; the user is held by reference, so call it while the guard is alive.
    return [&user, data]() -> Item {
        const auto item = New<TItem>();
        item->Set(user, data);
        return item;
    };
}

bool IsOver(const QuestState& state) { return state.StateId == QuestStateId::Completed; }

}

// The counts are complete before anything is picked, so each early return below hands back a full
// summary. If no stage finds a candidate, Shown keeps its default.
GlobalEventsHelper::Summary GlobalEventsHelper::GetGlobalEventData(const UserReadGuard& user) {
    const auto& events = user.GlobalEvents();
    const auto gifts = user.Quests().GetGiftStates();
    const auto promoGifts = GetPromoGifts(user);
    const auto generals = events.GetActiveLevelUpGeneralsEvents();
    const auto robberies = events.GetActiveRobberyGeneralsEvents().Where(
        [&](const auto& event) { return GlobalEventRobberyGeneralsItemContext::GetItem(user, *event).has_value(); });
    const auto teasers = GetTeasers(user);
    const auto tournaments = TournamentHelper::GetTournamentsToShow(user);
    const auto mission = GetAllianceMissionToShow(user);
    const bool isMissionOver = mission && mission->MissionState == AllianceMissionState::Completed;
    const auto personal = QuestsFilterHelper::GetPersonalEventQuests(user);
    const auto discounts = GetDiscounts(user);
    // Hidden offers become an empty list here, which keeps them out of both the count and the
    // choice.
    const auto blueLights = AppModel::Settings().Features()->PromotionOffers->HideOffers
                                ? List<BlueLightItemContext::Data>::New()
                                : BlueLightItemContext::GetActive(user, false, nullptr);
    const auto isActive = [&](const auto& discount) { return GetDiscountEventState(user, *discount) == GlobalEventState::Active; };
    const auto isOver = [](const auto& state) { return IsOver(*state); };

    Summary summary;
    // The mission flag adds 0 or 1. With 2 gifts, 1 promo gift, 3 tournaments of which 1 is over,
    // a completed mission and no personal events, this gives 2 + 1 + 1 + 1 + 0 = 5, and the other
    // 2 tournaments count as active.
    summary.CompletedEventsCount = gifts.Count() + promoGifts.Count() + tournaments.Count(isOver) + isMissionOver + personal.Count(isOver);
    summary.ActiveEventsCount = blueLights.Count() + generals.Count() + teasers.Count() + (tournaments.Count() - tournaments.Count(isOver)) +
                                (mission && !isMissionOver) + (personal.Count() - personal.Count(isOver)) + discounts.Count(isActive);

    // What takes the player into battle goes before all else, then what he only has to take.
    const auto running = tournaments.FirstOrDefault([](const auto& state) { return !IsOver(*state); });
    if (running && TournamentInfo(user, running).StatsType() == TournamentStatsType::TowerMassacre) {
        // The trailing call builds the item at once, without going through the candidates.
        summary.Shown = Show<GlobalEventTournamentItemContext>(user, running)();
        return summary;
    }
    auto candidates = List<Candidate>::New();
    // Closes a stage. It returns false only when the list is empty, so the next stage always
    // starts with an empty list and nothing needs clearing in between.
    const auto pickNext = [&] {
        if (candidates.Count() == 0) return false;
        summary.Shown = candidates.FindMin([](const auto& candidate) { return candidate.End; }).Make();
        return true;
    };
    // Stands in for a missing deadline, so entries without one lose to those that have one.
    const auto latest = DateTime::MaxValue();
    for (const auto& offer : promoGifts)
        candidates.Add({offer->ValidTillClient().value_or(latest), Show<PromoGiftItemContext>(user, offer)});
    for (const auto& gift : gifts)
        candidates.Add({gift->TimeDeadline.value_or(latest),
                        Show<GiftItemContext>(user, GlobalEventSelectorItemContextBase::BaseData{.State = UserRef(user, gift), .EventType = EventType::Gift})});
    if (pickNext()) return summary;

    // Then what ends first; what is over only when nothing else goes on.
    for (const auto& data : blueLights)
        candidates.Add({user.Bluelight().GetState(data.EventId)->EndTime, Show<BlueLightItemContext>(user, data)});
    // The second pass runs only if the first found nothing. By then generals, robberies and active
    // discounts are known to be empty, so it can add just completed tournaments, missions and
    // personal events.
    for (const bool areOver : {false, true}) {
        for (const auto& event : generals) candidates.Add({*event->DateFilter->DateTo, Show<GlobalEventGeneralsItemContext>(user, event)});
        for (const auto& event : robberies)
            candidates.Add({*event->DateFilter->DateTo, [&user, event]() -> Item {
                                const auto item = New<GlobalEventRobberyGeneralsItemContext>();
                                item->Set(user, event, nullptr);
                                return item;
                            }});
        for (const auto& state : tournaments)
            if (IsOver(*state) == areOver) candidates.Add({*state->TimeDeadline, Show<GlobalEventTournamentItemContext>(user, state)});
        if (mission && isMissionOver == areOver)
            candidates.Add({mission->DateTo, Show<GlobalEventAllianceMissionItemContext>(user, mission)});
        for (const auto& state : personal)
            if (IsOver(*state) == areOver)
                candidates.Add({state->TimeDeadline.value_or(latest), Show<GlobalEventPersonalEventItemContext>(user, state)});
        for (const auto& discount : discounts.Where(isActive))
            candidates.Add({discount->ExpirationTime, Show<GlobalEventDiscountItemContext>(user, discount)});
        if (pickNext()) return summary;
    }
    // No discount can be active at this point, since the loop above would have returned it, so all
    // that are left are upcoming and compete by start time. A discount starting in 3 hours loses
    // to a teaser starting in 2.
    for (const auto& discount : discounts) candidates.Add({discount->StartTime, Show<GlobalEventDiscountItemContext>(user, discount)});
    for (const auto& event : teasers)
        candidates.Add({*event->DateFilter->DateFrom, [&user, event]() -> Item {
                            const auto item = New<GlobalEventQuestTeaserItemContext>();
                            item->Set(user, event, nullptr);
                            return item;
                        }});
    // The result does not matter here, as no stage follows.
    pickNext();
    return summary;
}

// Gives each range between thresholds an equal share of the bar, however wide it is. For
// thresholds 10, 30, 100 and value 20, one range is full and the second is half done, so the
// result is (1 + 0.5) / 3 = 0.5. No thresholds give 0, and a value at or above all of them gives
// 1.
double GlobalEventsHelper::GetRangeProgressValue(const List<int64_t>& thresholds, int64_t value) {
    if (thresholds.IsNullOrEmpty()) return 0;
    int64_t begin = 0;
    // The step runs on continue as well: the threshold just passed becomes the start of the next
    // range before i moves on.
    for (int32_t i = 0; i < thresholds.Count(); begin = thresholds[i++]) {
        // A value equal to a threshold has reached it: 30 in the example skips two ranges and
        // gives 2 / 3.
        if (value >= thresholds[i]) continue;
        // After the first range the value is at least begin and below the threshold, so the
        // divisor is positive even with repeated thresholds. The clamp matters only for a negative
        // value in the first range.
        const double part = static_cast<double>(std::max<int64_t>(value - begin, 0)) / static_cast<double>(thresholds[i] - begin);
        return (i + part) / thresholds.Count();
    }
    return 1;
}

}
