#pragma once

#include "base/Enum.h"
#include "base/Object.h"
#include "model/player/UserRef.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/ToOpen.h"

/// \file
/// Parameters for opening the screens of tournaments and rankings.

namespace vantrel {

class GlobalEvent;
class LocationNote;
class QuestState;
enum class RatingPeriod : int32_t;
enum class TournamentStatsType : int32_t;

VANTREL_ENUM(TournamentTab, int32_t, Description = 0, PersonalRating = 1, AllianceRating = 2, AllianceMembersRating = 3)

/// Opens the screen of a tournament.
class TournamentFormState : public StateFor<FormType::TournamentForm> {
public:
    UserRef<QuestState> Tournament;
    /// The open tab. The screen updates this field, so that the tab is still open when the player returns.
    TournamentTab TabToOpen = TournamentTab::Description;
    explicit TournamentFormState(const UserRef<QuestState>& tournament) : Tournament(tournament) {}
};

/// Opens the screen that shows a tournament that hasn't started yet.
class TournamentTeaserState : public StateFor<FormType::TournamentTeaserForm> {
public:
    Ref<const GlobalEvent> Event;
    explicit TournamentTeaserState(const Ref<const GlobalEvent>& event) : Event(event) {}
};

VANTREL_ENUM(FlagsTournamentTab, int32_t, Description = 0, FlagsInfo = 1, AllianceRating = 2)
/// Tabs inside the tab `FlagsTournamentTab::FlagsInfo`.
VANTREL_ENUM(TournamentFlagsTab, int32_t, OtherAlliancesFlags = 0, CurrentAllianceFlag = 1)

/// Opens the screen of a tournament in which alliances take flags from each other's cities.
class FlagsTournamentState : public StateFor<FormType::FlagsTournamentForm> {
public:
    UserRef<QuestState> Tournament;
    // The open tabs. The screen updates these fields, so that the tabs are still open when the player returns.
    FlagsTournamentTab TabToOpen;
    TournamentFlagsTab FlagsTabToOpen;
    explicit FlagsTournamentState(const UserRef<QuestState>& tournament,
                                  FlagsTournamentTab tab = FlagsTournamentTab::Description,
                                  TournamentFlagsTab flagsTab = TournamentFlagsTab::OtherAlliancesFlags)
        : Tournament(tournament), TabToOpen(tab), FlagsTabToOpen(flagsTab) {}
};

VANTREL_ENUM(CvcTournamentTab, int32_t, Info = 0, Tournament = 1, Rewards = 2, Ranking = 3)
/// Tabs inside the tab `CvcTournamentTab::Rewards`.
VANTREL_ENUM(CvcRewardsTab, int32_t, RoundReward = 0, PersonalContribution = 1, TournamentReward = 2)

/// Opens the screen that shows a tournament in which alliances compete in several rounds. Set `Round` for the current
/// round, or `Event` for a tournament that hasn't started yet.
class CvcTournamentState : public StateFor<FormType::CvcTournamentForm> {
public:
    UserRef<QuestState> Round;
    Ref<const GlobalEvent> Event;
    // The open tabs. The screen updates these fields, so that the tabs are still open when the player returns.
    CvcTournamentTab TabToOpen = CvcTournamentTab::Info;
    CvcRewardsTab RewardsTabToOpen = CvcRewardsTab::RoundReward;

    /// Shows a round of a tournament. If the round has ended, opens the tab with the rewards.
    CvcTournamentState(const UserReadGuard& user, const UserRef<QuestState>& round);
    explicit CvcTournamentState(const Ref<const GlobalEvent>& event) : Event(event) {}
};

/// Opens the screen that shows one player's places in the rankings.
class OwnRatingState : public StateFor<FormType::OwnRatingForm> {
public:
    int64_t UserId;
    RatingPeriod Period;
    OwnRatingState(int64_t userId, RatingPeriod period) : UserId(userId), Period(period) {}
};

/// Opens the popup that explains on the map what the player can do for a tournament.
class TournamentCallToActionState : public StateFor<PopupType::TournamentCallToActionPopup> {
public:
    TournamentStatsType Type;
    explicit TournamentCallToActionState(TournamentStatsType type) : Type(type) {}
    /// Returns true if the popup has a text for tournaments of this type.
    static bool Has(TournamentStatsType type);
};

/// Opens the popup that shows how long the player's alliance has to wait before it can attack the same city for its
/// flags again.
class CooloffAlertState : public StateFor<PopupType::CooloffAlertPopup> {
public:
    Ref<const LocationNote> City;
    explicit CooloffAlertState(const Ref<const LocationNote>& city) : City(city) {}
};

void OpenTournament(const UserRef<QuestState>& tournament);

}
