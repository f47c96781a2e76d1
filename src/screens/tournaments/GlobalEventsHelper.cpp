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
    if (discount.ExpirationTime < now) return GlobalEventState::Finished;
    return discount.StartTime > now ? GlobalEventState::Teaser : GlobalEventState::Active;
}

List<Ref<const Discount>> GlobalEventsHelper::GetDiscounts(const UserReadGuard& user) {
    const auto stateOf = [&](const auto& discount) { return GetDiscountEventState(user, *discount); };
    return user.GlobalEvents()
        .StaticDiscounts->GetAll()
        .Where([&](const auto& discount) { return stateOf(discount) != GlobalEventState::Finished; })
        .OrderBy([&](const auto& discount) {
            const auto state = stateOf(discount);  // `Teaser`, which means "not begun yet", is less than `Active`
            return std::tuple(state,
                              state == GlobalEventState::Teaser ? discount->StartTime : discount->ExpirationTime);
        });
}

/// If the player has no alliance, or if the alliance is being dissolved, returns only tournaments with rounds, in which
/// alliances compete in pairs.
List<Ref<const GlobalEvent>> GlobalEventsHelper::GetTeasers(const UserReadGuard& user) {
    const auto& all = user.GlobalEvents().UpcomingGlobalEventQuests();
    if (!all) return List<Ref<const GlobalEvent>>::New();
    const bool hasAlliance = user.Alliance().HasAlliance() && !user.Alliance().DeletionInProgress();
    return all.Where([&](const auto& event) {
        const auto begin = event->DateFilter ? event->DateFilter->DateFrom : std::nullopt;
        const bool hasRounds = event->TeaserData != nullptr;  // only tournaments with rounds have this data
        return (hasRounds || hasAlliance) && begin && *begin > user.Normalization().Time();
    });
}

List<Ref<UserPromotionOffer>> GlobalEventsHelper::GetPromoGifts(const UserReadGuard& user) {
    return user.Promotions().GetPromotions().Where(
        [](const auto& offer) { return offer->TypeId == PromotionOfferTypeId::FreeGift && offer->IsActive(); });
}

/// Skips the result if the alliance made no progress in the mission.
Ref<AllianceMission> GlobalEventsHelper::GetAllianceMissionToShow(const UserReadGuard& user) {
    const auto& alliance = user.Alliance();
    if (!alliance.HasAlliance()) return nullptr;
    const auto& missions = alliance.Missions();
    const auto completed = missions.GetAllianceMissions().LastOrDefault(
        [](const auto& mission) { return mission->MissionState == AllianceMissionState::Completed; });
    const bool hasProgress = completed && missions.GetAllProgress(*completed) >= 1;
    if (hasProgress) {
        const auto playerState = missions.GetUserAllianceMission(alliance.Id(), completed->Id);
        if (playerState && playerState->State != AllianceMissionState::OutroShown) return completed;
    }
    return missions.GetCurrentMission();
}

namespace {

/// An event that could be the most important one. `Make` creates its entry. If `GoesFirst` is true, the event is more
/// important than all others.
struct Candidate {
    DateTime End;
    Func<Item()> Make;
    bool GoesFirst = false;
};

/// Returns a function that creates the entry (`TItem`) for an event. Many events are compared, but only the most
/// important one needs an entry. So the entry isn't created before this event is chosen.
template <class TItem, class TData>
Func<Item()> EntryMaker(const UserReadGuard& user, const TData& data) {
    return [&user, data]() -> Item {
        const auto item = New<TItem>();
        // For some types of entries, `Set` has a third parameter: a callback for the end of the event. The screen with
        // all events uses it to update its list. It isn't needed here.
        if constexpr (requires { item->Set(user, data, Action<>()); })
            item->Set(user, data, nullptr);
        else
            item->Set(user, data);
        return item;
    };
}

bool IsCompleted(const Ref<QuestState>& state) { return state->StateId == QuestStateId::Completed; }

/// Collects the player's events, counts them and chooses the most important one. The main screen has a single button
/// for all events, which shows the time until this event ends.
class Events {
public:
    explicit Events(const UserReadGuard& user) : _user(user) {
        // A finished event can be the most important one only if nothing else is left.
        _candidates = GetCandidates(/*withCompleted=*/false);
        if (_candidates.Count() == 0 && _gifts.Count() == 0) _candidates = GetCandidates(/*withCompleted=*/true);
    }

    bool IsEmpty() const { return _candidates.Count() + _gifts.Count() + _discounts.Count() == 0; }

    int32_t CountCompleted() const {
        return _gifts.Count() + _promoGifts.Count() + _tournaments.Count(&IsCompleted) + IsMissionOver() +
               _personal.Count(
                   [&](const auto& state) { return IsCompleted(state) && !_user.Quests().IsFailed(*state); });
    }
    int32_t CountActive() const {
        const auto isGoingOn = [](const auto& state) { return !IsCompleted(state); };
        return _blueLights.Count() + _generals.Count() + _teasers.Count() + _tournaments.Count(isGoingOn) +
               (_mission && !IsMissionOver()) + _personal.Count(isGoingOn) + _activeDiscounts.Count();
    }

    /// Returns an entry for the most important event. A tournament about fights for towers comes first, then gifts,
    /// then active discounts. Of all other events, the one that ends first is the most important.
    Item Choose() const {
        for (const auto& candidate : _candidates)
            if (candidate.GoesFirst) return candidate.Make();
        if (const auto gift = ChooseGift()) return gift;
        if (_activeDiscounts.Count() > 0)
            return EntryMaker<GlobalEventDiscountItemContext>(_user, _activeDiscounts[0])();
        auto candidates = _candidates.Clone();
        if (candidates.Count() == 0)
            candidates.Add(
                {_discounts[0]->ExpirationTime, EntryMaker<GlobalEventDiscountItemContext>(_user, _discounts[0])});
        // If there is only one other event, an announced event can be the most important one too.
        if (candidates.Count() == 1 && _teasers.Count() > 0 && _teasers[0]->DateFilter->DateTo)
            candidates.Add(
                {*_teasers[0]->DateFilter->DateTo, EntryMaker<GlobalEventQuestTeaserItemContext>(_user, _teasers[0])});
        return candidates.FindMin(&Candidate::End).Make();
    }

private:
    static constexpr DateTime Never = DateTime::MaxValue();

    bool IsMissionOver() const { return _mission && _mission->MissionState == AllianceMissionState::Completed; }

    /// Returns at most one event of each type, for example one tournament and one alliance mission. Gifts and discounts
    /// aren't included. Completed events are included only if `withCompleted` is true.
    List<Candidate> GetCandidates(bool withCompleted) const {
        auto found = List<Candidate>::New();
        const auto endOf = [](const auto& event) { return *event->DateFilter->DateTo; };
        if (_blueLights.Count() > 0)
            found.Add({_user.Bluelight().GetState(_blueLights[0].EventId)->EndTime,
                       EntryMaker<BlueLightItemContext>(_user, _blueLights[0])});
        if (_generals.Count() > 0)
            found.Add({endOf(_generals[0]), EntryMaker<GlobalEventGeneralsItemContext>(_user, _generals[0])});
        if (const auto robbery = _robberies.Count() > 0 ? _robberies.FindMin(endOf) : nullptr)
            found.Add({endOf(robbery), EntryMaker<GlobalEventRobberyGeneralsItemContext>(_user, robbery)});
        const auto now = _user.Normalization().Time();
        if (const auto shown = _tournaments.FirstOrDefault([&](const auto& state) {
                return withCompleted || (!IsCompleted(state) && *state->TimeDeadline > now);
            }))
            found.Add({*shown->TimeDeadline, EntryMaker<GlobalEventTournamentItemContext>(_user, shown),
                       TournamentInfo(_user, shown).StatsType() == TournamentStatsType::TowerMassacre});
        if (_mission && (withCompleted || !IsMissionOver()))
            found.Add({_mission->DateTo, EntryMaker<GlobalEventAllianceMissionItemContext>(_user, _mission)});
        if (const auto shown =
                _personal.FirstOrDefault([&](const auto& state) { return withCompleted || !IsCompleted(state); }))
            found.Add(
                {shown->TimeDeadline.value_or(Never), EntryMaker<GlobalEventPersonalEventItemContext>(_user, shown)});
        return found;
    }

    /// Returns the gift that expires first, or null if there is none.
    Item ChooseGift() const {
        const auto endOfGift = [](const auto& gift) { return gift->TimeDeadline.value_or(Never); };
        const auto endOfPromo = [](const auto& offer) { return offer->ValidTillClient().value_or(Never); };
        const auto gift = _gifts.Count() > 0 ? _gifts.FindMin(endOfGift) : nullptr;
        const auto promoGift = _promoGifts.Count() > 0 ? _promoGifts.FindMin(endOfPromo) : nullptr;
        if (promoGift && (!gift || endOfPromo(promoGift) <= endOfGift(gift)))
            return EntryMaker<PromoGiftItemContext>(_user, promoGift)();
        if (!gift) return nullptr;
        return EntryMaker<GiftItemContext>(_user, GlobalEventSelectorItemContextBase::BaseData{
                                                      .State = UserRef(_user, gift), .EventType = EventType::Gift})();
    }

    const UserReadGuard& _user;
    const List<Ref<QuestState>> _gifts = _user.Quests().GetGiftStates();
    const List<Ref<UserPromotionOffer>> _promoGifts = GlobalEventsHelper::GetPromoGifts(_user);
    const List<BlueLightItemContext::Data> _blueLights =
        Features()->PromotionOffers->HideOffers
            ? List<BlueLightItemContext::Data>::New()
            : BlueLightItemContext::GetActive(_user, /*showBankButton=*/false, nullptr);
    const List<Ref<const GlobalEvent>> _generals = _user.GlobalEvents().GetActiveLevelUpGeneralsEvents();
    const List<Ref<const GlobalEvent>> _robberies = _user.GlobalEvents().GetActiveRobberyGeneralsEvents().Where(
        [&](const auto& event) { return GlobalEventRobberyGeneralsItemContext::GetItem(_user, *event).has_value(); });
    const List<Ref<QuestState>> _tournaments = TournamentHelper::GetTournamentsToShow(_user);
    const Ref<AllianceMission> _mission = GlobalEventsHelper::GetAllianceMissionToShow(_user);
    const List<Ref<QuestState>> _personal = QuestsFilterHelper::GetPersonalEventQuests(_user).OrderBy(
        [](const auto& state) { return state->TimeDeadline.value_or(DateTime()); });
    const List<Ref<const GlobalEvent>> _teasers = GlobalEventsHelper::GetTeasers(_user);
    const List<Ref<const Discount>> _discounts = GlobalEventsHelper::GetDiscounts(_user);
    const List<Ref<const Discount>> _activeDiscounts = _discounts.Where([&](const auto& discount) {
        return GlobalEventsHelper::GetDiscountEventState(_user, *discount) == GlobalEventState::Active;
    });
    List<Candidate> _candidates;
};

}

GlobalEventsHelper::Summary GlobalEventsHelper::GetGlobalEventData(const UserReadGuard& user) {
    const Events events(user);
    if (events.IsEmpty()) return {};
    return {events.CountActive(), events.CountCompleted(), events.Choose()};
}

double GlobalEventsHelper::GetRangeProgressValue(const List<int64_t>& thresholds, int64_t value) {
    if (thresholds.IsNullOrEmpty()) return 0;
    for (int32_t i = 0; i < thresholds.Count(); ++i) {
        if (value >= thresholds[i]) continue;
        const int64_t stepBegin = i > 0 ? thresholds[i - 1] : 0;
        const auto pointsInStep = static_cast<double>(std::max<int64_t>(value - stepBegin, 0));
        const double filledPartOfStep = pointsInStep / static_cast<double>(thresholds[i] - stepBegin);
        return (i + filledPartOfStep) / thresholds.Count();
    }
    return 1;
}

}
