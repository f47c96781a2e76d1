#include "screens/tournaments/GlobalEventsHelper.h"

#include <algorithm>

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
#include "model/settings/FeatureSettings.h"
#include "screens/quests/QuestsFilterHelper.h"
#include "screens/tournaments/EventItems.h"
#include "screens/tournaments/TournamentHelper.h"

namespace vantrel {

using Item = Ref<GlobalEventSelectorItemContextBase>;

GlobalEventState GlobalEventsHelper::GetDiscountEventState(const UserReadGuard& user, const Discount& discount) {
    const auto now = user.Normalization().Time();
    return discount.ExpirationTime < now ? GlobalEventState::Finished
           : discount.StartTime > now    ? GlobalEventState::Teaser
                                         : GlobalEventState::Active;
}

List<Ref<const Discount>> GlobalEventsHelper::GetDiscounts(const UserReadGuard& user) {
    const auto stateOf = [&](const auto& discount) { return GetDiscountEventState(user, *discount); };
    return user.GlobalEvents()
        .StaticDiscounts->GetAll()
        .Where([&](const auto& discount) { return stateOf(discount) != GlobalEventState::Finished; })
        .OrderBy([&](const auto& discount) {
            const auto state = stateOf(discount);
            return std::tuple(state,
                              state == GlobalEventState::Teaser ? discount->StartTime : discount->ExpirationTime);
        });
}

List<Ref<const GlobalEvent>> GlobalEventsHelper::GetTeasers(const UserReadGuard& user) {
    const auto& all = user.GlobalEvents().UpcomingGlobalEventQuests();
    if (!all) return List<Ref<const GlobalEvent>>::New();
    const bool hasAlliance = user.Alliance().HasAlliance() && !user.Alliance().DeletionInProgress();
    return all.Where([&](const auto& event) {
        const auto begin = event->DateFilter ? event->DateFilter->DateFrom : std::nullopt;
        return (event->TeaserData || hasAlliance) && begin && *begin > user.Normalization().Time();
    });
}

List<Ref<UserPromotionOffer>> GlobalEventsHelper::GetPromoGifts(const UserReadGuard& user) {
    return user.Promotions().GetPromotions().Where(
        [](const auto& offer) { return offer->TypeId == PromotionOfferTypeId::FreeGift && offer->IsActive(); });
}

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

/// An event that the main screen may show, and its end.
struct Candidate {
    DateTime End;
    Func<Item()> Make;
    bool GoesFirst = false;
};

template <class TItem, class TData>
Func<Item()> Show(const UserReadGuard& user, const TData& data) {
    return [&user, data]() -> Item {
        const auto item = New<TItem>();
        if constexpr (requires { item->Set(user, data, Action<>()); })
            item->Set(user, data, nullptr);
        else
            item->Set(user, data);
        return item;
    };
}

bool IsCompleted(const Ref<QuestState>& state) { return state->StateId == QuestStateId::Completed; }

}

GlobalEventsHelper::Summary GlobalEventsHelper::GetGlobalEventData(const UserReadGuard& user) {
    const auto& events = user.GlobalEvents();
    const auto now = user.Normalization().Time();
    const auto latest = DateTime::MaxValue();
    const auto gifts = user.Quests().GetGiftStates();
    const auto promoGifts = GetPromoGifts(user);
    const auto blueLights = Features()->PromotionOffers->HideOffers
                                ? List<BlueLightItemContext::Data>::New()
                                : BlueLightItemContext::GetActive(user, false, nullptr);
    const auto generals = events.GetActiveLevelUpGeneralsEvents();
    const auto robberies = events.GetActiveRobberyGeneralsEvents().Where(
        [&](const auto& event) { return GlobalEventRobberyGeneralsItemContext::GetItem(user, *event).has_value(); });
    const auto tournaments = TournamentHelper::GetTournamentsToShow(user);
    const auto mission = GetAllianceMissionToShow(user);
    const bool isMissionOver = mission && mission->MissionState == AllianceMissionState::Completed;
    const auto personal = QuestsFilterHelper::GetPersonalEventQuests(user).OrderBy(
        [](const auto& state) { return state->TimeDeadline.value_or(DateTime()); });
    const auto teasers = GetTeasers(user);
    const auto discounts = GetDiscounts(user);
    const auto activeDiscounts = discounts.Where(
        [&](const auto& discount) { return GetDiscountEventState(user, *discount) == GlobalEventState::Active; });

    // One of each kind. Of equal ends the first counts.
    const auto getCandidates = [&](bool withCompleted) {
        auto found = List<Candidate>::New();
        if (blueLights.Count() > 0)
            found.Add({user.Bluelight().GetState(blueLights[0].EventId)->EndTime,
                       Show<BlueLightItemContext>(user, blueLights[0])});
        if (generals.Count() > 0)
            found.Add({*generals[0]->DateFilter->DateTo, Show<GlobalEventGeneralsItemContext>(user, generals[0])});
        if (robberies.Count() > 0) {
            const auto next = robberies.FindMin([](const auto& event) { return *event->DateFilter->DateTo; });
            found.Add({*next->DateFilter->DateTo, Show<GlobalEventRobberyGeneralsItemContext>(user, next)});
        }
        if (const auto shown = tournaments.FirstOrDefault([&](const auto& state) {
                return withCompleted || (!IsCompleted(state) && *state->TimeDeadline > now);
            }))
            found.Add({*shown->TimeDeadline, Show<GlobalEventTournamentItemContext>(user, shown),
                       TournamentInfo(user, shown).StatsType() == TournamentStatsType::TowerMassacre});
        if (mission && (withCompleted || !isMissionOver))
            found.Add({mission->DateTo, Show<GlobalEventAllianceMissionItemContext>(user, mission)});
        if (const auto shown =
                personal.FirstOrDefault([&](const auto& state) { return withCompleted || !IsCompleted(state); }))
            found.Add({shown->TimeDeadline.value_or(latest), Show<GlobalEventPersonalEventItemContext>(user, shown)});
        return found;
    };
    auto candidates = getCandidates(false);
    // What is over is shown only while nothing else goes on.
    if (candidates.Count() == 0 && gifts.Count() == 0) candidates = getCandidates(true);

    Summary summary;
    const auto completed = [&](const auto& states) { return states.Count(&IsCompleted); };
    summary.CompletedEventsCount =
        gifts.Count() + promoGifts.Count() + completed(tournaments) + isMissionOver +
        personal.Count([&](const auto& state) { return IsCompleted(state) && !user.Quests().IsFailed(*state); });
    summary.ActiveEventsCount = blueLights.Count() + generals.Count() + teasers.Count() +
                                (tournaments.Count() - completed(tournaments)) + (mission && !isMissionOver) +
                                (personal.Count() - completed(personal)) + activeDiscounts.Count();
    const auto show = [&](const Func<Item()>& make) {
        summary.Shown = make();
        return summary;
    };

    // What takes the player into battle goes before all else, then what he only has to take, then what is cheaper now.
    for (const auto& candidate : candidates)
        if (candidate.GoesFirst) return show(candidate.Make);
    if (candidates.Count() == 0 && gifts.Count() == 0 && discounts.Count() == 0) return {};
    const auto endOfGift = [&](const auto& gift) { return gift->TimeDeadline.value_or(latest); };
    const auto endOfPromo = [&](const auto& offer) { return offer->ValidTillClient().value_or(latest); };
    const auto gift = gifts.Count() > 0 ? gifts.FindMin(endOfGift) : nullptr;
    const auto promoGift = promoGifts.Count() > 0 ? promoGifts.FindMin(endOfPromo) : nullptr;
    if (promoGift && (!gift || endOfPromo(promoGift) <= endOfGift(gift)))
        return show(Show<PromoGiftItemContext>(user, promoGift));
    if (gift)
        return show(Show<GiftItemContext>(user, GlobalEventSelectorItemContextBase::BaseData{
                                                    .State = UserRef(user, gift), .EventType = EventType::Gift}));
    if (activeDiscounts.Count() > 0) return show(Show<GlobalEventDiscountItemContext>(user, activeDiscounts[0]));

    // Then what ends first. Something announced comes only beside a single other event.
    if (candidates.Count() == 0)
        candidates.Add({discounts[0]->ExpirationTime, Show<GlobalEventDiscountItemContext>(user, discounts[0])});
    if (candidates.Count() == 1 && teasers.Count() > 0 && teasers[0]->DateFilter->DateTo)
        candidates.Add({*teasers[0]->DateFilter->DateTo, Show<GlobalEventQuestTeaserItemContext>(user, teasers[0])});
    return show(candidates.FindMin(&Candidate::End).Make);
}

double GlobalEventsHelper::GetRangeProgressValue(const List<int64_t>& thresholds, int64_t value) {
    if (thresholds.IsNullOrEmpty()) return 0;
    int64_t begin = 0;
    for (int32_t i = 0; i < thresholds.Count(); begin = thresholds[i++]) {
        if (value >= thresholds[i]) continue;
        const double part =
            static_cast<double>(std::max<int64_t>(value - begin, 0)) / static_cast<double>(thresholds[i] - begin);
        return (i + part) / thresholds.Count();
    }
    return 1;
}

}
