/*
 * Drives two screens: a list of the current events and offers, and a description of an event that
 * is still to come. The list screen gathers its rows in Refresh from quests, alliance missions,
 * global events and offers, and closes once every list is empty. Changes in the subscribed player
 * data, a successful request in OnEnabled and the callback held by some rows all lead back to
 * Refresh. The second screen reads the event in its state, updates the countdown first and then
 * picks its texts by the kind of tournament.
 */
#include "screens/tournaments/TournamentSelectorContext.h"

#include <algorithm>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceMissionData.h"
#include "model/alliance/AllianceMissionWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/StaticData.h"
#include "model/config/StaticHospitalData.h"
#include "model/market/BluelightWrapper.h"
#include "model/market/PromotionOfferSettings.h"
#include "model/market/UserPromotionOffer.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/CloseQuestCommands.h"
#include "model/quests/GlobalEvent.h"
#include "model/quests/GlobalEventCommands.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/quests/TournamentStatsType.h"
#include "model/settings/AllianceSettings.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
#include "net/ServerTimeManager.h"
#include "screens/quests/QuestsFilterHelper.h"
#include "screens/tournaments/GlobalEventsHelper.h"
#include "screens/tournaments/TournamentHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

VANTREL_TYPE(TournamentSelectorContext, FormContextBase,
    FIELD(Gifts), FIELD(PromoGifts), FIELD(Tournaments), FIELD(AllianceMissions), FIELD(PersonalEvents),
    FIELD(GeneralsEvents), FIELD(PvEGenerals), FIELD(RobberyGenerals), FIELD(Discounts), FIELD(QuestTeasers),
    FIELD(BlueLight))
VANTREL_TYPE(TeaserDescriptionItemContext, Context, FIELD(Text))
VANTREL_TYPE(TournamentTeaserContext, FormContextBase,
    FIELD(Time), FIELD(Title), FIELD(Description), FIELD(DescriptionList))

void TournamentSelectorContext::Initialize(const UserReadGuard&) {
    TitleText.SetLocalizedValue("forms-globalEventSelector-title");
    HelpText.SetLocalizedValue("helperWizard-descriptions-globalEventsSelectorForm");
}
void TournamentSelectorContext::OnEnabled() {
    // Refresh hands this object to the rows of PersonalEvents, so they share one instance, which
    // OnDisabled flushes. It must exist before those rows are filled.
    _claims = New<CloseQuestContext>();
    // Events may have been announced since the player has started the game, so request them.
    New<RefreshUpcomingGlobalEventsCmd>()
        ->DisableErrorPopup()
        ->IfOk({this, &TournamentSelectorContext::MarkAsDirty})
        ->Execute();
}
void TournamentSelectorContext::OnDisabled() { _claims->Flush(); }

// Global events have no subscription here. Changes to them reach the list through the request in
// OnEnabled and through the rows that hold `refresh`.
void TournamentSelectorContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Quests().StatesChanged);
    Subscriber.Enable(user.Alliance().Missions().OnChanged);
    Subscriber.Enable(user.Alliance().City().OnChanged);  // the city holds the flag
    Subscriber.Enable(user.Bluelight().OnChanged);
}

/// Lists all current events. Closes the screen if there are none.
void TournamentSelectorContext::Refresh(const UserReadGuard& user) {
    // The rows store `refresh`. It holds only a weak reference to this screen, so the rows don't keep the screen alive.
    const Action<> refresh(this, &TournamentSelectorContext::MarkAsDirty);
    // The compiler picks the branch for each row class: a class whose Set accepts a third argument
    // gets `refresh`, and others get two arguments. To let a new kind of row update the list, it
    // is enough to give its Set that parameter.
    const auto fill = [&]<class TItem>(Child<ContextList<TItem>>& list, const auto& values) {
        list->template Fill<TItem>(values, [&](TItem& item, const auto& data) {
            // Events can begin or end while the screen is open. The rows of such events need `refresh` to update the
            // list then.
            if constexpr (requires { item.Set(user, data, refresh); })
                item.Set(user, data, refresh);
            else
                item.Set(user, data);
        });
    };
    constexpr int32_t MaxPersonalEvents = 4;
    const auto& events = user.GlobalEvents();
    fill(Gifts, user.Quests().GetGiftStates().Select([&](const auto& state) {
        return GlobalEventSelectorItemContextBase::BaseData{.State = UserRef(user, state),
                                                            .EventType = EventType::Gift};
    }));
    fill(PromoGifts, GlobalEventsHelper::GetPromoGifts(user));
    fill(Tournaments, TournamentHelper::GetTournamentsToShow(user));
    // There is at most one mission to show, so the result is wrapped in a list with one element or
    // none. This way a missing mission goes through the same path as the other lists.
    const auto mission = GlobalEventsHelper::GetAllianceMissionToShow(user);
    fill(AllianceMissions, mission ? List<Ref<AllianceMission>>{mission} : List<Ref<AllianceMission>>::New());
    // Take comes before Select, so parameters are created for the first four quests at most, in
    // the order the helper returns them. With six quests, the last two get no row.
    fill(PersonalEvents,
         QuestsFilterHelper::GetPersonalEventQuests(user).Take(MaxPersonalEvents).Select([&](const auto& state) {
             return QuestItemContext::Params{UserRef(user, state), _claims};
         }));
    fill(GeneralsEvents, events.GetActiveLevelUpGeneralsEvents());
    // Events for which GetItem finds nothing get no row, so they don't keep the screen open
    // either.
    fill(RobberyGenerals, events.GetActiveRobberyGeneralsEvents().Where([&](const auto& event) {
        return GlobalEventRobberyGeneralsItemContext::GetItem(user, *event).has_value();
    }));
    // This row takes no data except the player, so the list passed to Fill matters only for its
    // size: 1 gives one row and 0 gives none. `fill` can't be used, because it would pass an
    // element as the second argument of Set.
    const int32_t raidEventsCount = GlobalEventPvEGeneralsItemContext::IsActive(user) ? 1 : 0;
    PvEGenerals->Fill<GlobalEventPvEGeneralsItemContext>(List<int32_t>::OfSize(raidEventsCount),
                                                         [&](auto& item, int32_t) { item.Set(user, refresh); });
    fill(Discounts, GlobalEventsHelper::GetDiscounts(user));
    fill(QuestTeasers, GlobalEventsHelper::GetTeasers(user));
    if (!Features()->PromotionOffers->HideOffers)
        fill(BlueLight, BlueLightItemContext::GetActive(user, /*showBankButton=*/true, refresh));

    // The lists have different row types, so they are compared through their common base. A new
    // list must be added here too. Otherwise the screen would close while that list is the only
    // one with rows. The check has to stay after all the fills, because it counts their results.
    const ContextListBase* const all[] = {&*Gifts,          &*PromoGifts,     &*Tournaments, &*AllianceMissions,
                                          &*PersonalEvents, &*GeneralsEvents, &*PvEGenerals, &*RobberyGenerals,
                                          &*Discounts,      &*QuestTeasers,   &*BlueLight};
    if (std::ranges::all_of(all, [](const auto* list) { return list->Count() == 0; })) Close();
}

/// Describes an event that hasn't begun yet.
void TournamentTeaserContext::Refresh(const UserReadGuard& user) {
    // Runs before the quest is looked up, so the countdown is updated even if no quest is found.
    // It may close the screen, but the code below still runs then.
    RefreshOnNormalized(user);
    const auto& event = CurrentState->Event;
    const auto quest = event ? GlobalEventsWrapper::GetGlobalEventQuest(*event) : nullptr;
    if (!quest) return;
    TitleText.Set(LocalizedText::TextOf(quest->Name));
    const auto type = GlobalEventsWrapper::GetTournamentStatsType(quest);
    // The two kinds with their own method also set Title. For other kinds, only Description is set
    // here and Title stays as it is.
    switch (type) {
    case TournamentStatsType::TowerMassacre: return DescribeMassacre();
    case TournamentStatsType::AllianceCityFlags: return DescribeFlags();
    default: Description.Set(TournamentHelper::GetExplanation(type));
    }
}

/// Explains the massacre. This is a tournament in which alliances fight for towers, and in which players can revive
/// most of the troops that they lose there.
void TournamentTeaserContext::DescribeMassacre() {
    const auto& hospital = *Features()->Hospital;
    // At this point, Refresh has already set the name of the quest and the countdown, so these
    // remain without further texts.
    if (hospital.MassacreLossesMainPercents <= 0) return;  // this server doesn't let players revive these troops
    Title.SetLocalizedValue("forms-globalEventTeaser-tournament-towerMassacre-title",
                            hospital.MassacreLossesMainPercents);
    const auto limit =
        FormatHelper::GetDateTimeString(TimeSpan::FromDays(hospital.MassacreLossesDaysLimit), DateFormatModes::Short);
    const auto text = [](const char* key, const auto&... args) { return Localized(key, args...); };
    List<String> texts{text("forms-globalEventTeaser-tournament-towerMassacre-description1",
                            hospital.MassacreLossesMainPercents, limit)};
    // The paragraph about the discount is left out if there is none. The list then has five
    // paragraphs instead of six, and the order of the others stays the same.
    if (const double discount = StaticData::Current()->HospitalData->StaticDiscount; discount > 0)
        texts.Add(text("forms-globalEventTeaser-tournament-towerMassacre-description2",
                       hospital.GetMassacreLossesPaidPercents(), discount));
    for (const char* key : {"forms-globalEventTeaser-tournament-towerMassacre-description3",
                            "forms-globalEventTeaser-tournament-towerMassacre-description4",
                            "forms-globalEventTeaser-tournament-towerMassacre-description5",
                            "forms-globalEventTeaser-tournament-towerMassacre-description6"})
        texts.Add(text(key));
    DescriptionList->Set(texts);
}

/// Explains the tournament in which alliances take flags from each other's cities. Only cities from a certain level on
/// take part. The winners get effects that last for some time.
void TournamentTeaserContext::DescribeFlags() {
    // Refresh calls this only after it has found a quest, which requires an event, so the event
    // isn't checked again. The filter can still be missing. Then the text gets 0 as the lowest
    // level of the city, as it does for a filter without a level.
    const auto& filter = CurrentState->Event->AllianceFilter;
    const auto duration = TimeSpan::FromHours(Features()->AllianceCityFlag->BonusesDurationHours);
    Title.SetLocalizedValue("forms-tournamentInfoForm-title-flags");
    Description.SetLocalizedValue("forms-tournamentInfoForm-description-flags",
                                  filter ? filter->MinAllianceCityLevel.value_or(0) : 0,
                                  FormatHelper::GetDateTimeString(duration, DateFormatModes::Full));
}

/// Updates the time until the event begins. Closes the screen when it begins.
void TournamentTeaserContext::RefreshOnNormalized(const UserReadGuard&) {
    const auto& event = CurrentState->Event;
    const auto begin = event && event->DateFilter ? event->DateFilter->DateFrom : std::nullopt;
    // Without a known beginning there is nothing to count down to, so the time stays unchanged and
    // the screen stays open.
    if (!begin) return;
    const auto remainingTime = *begin - AppModel::ServerTime().UtcNow();
    // At exactly zero the screen is still open and shows a remaining time of zero. For example, an
    // event that begins at 12:00:00 closes it at 12:00:01, when the difference is minus one
    // second, but not at 12:00:00.
    if (remainingTime < TimeSpan()) return Close();
    Time.Set(FormatHelper::GetDateTimeString(remainingTime, DateFormatModes::Full));
}

}
