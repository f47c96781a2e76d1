#pragma once

#include "base/Enum.h"
#include "base/Object.h"
#include "model/player/UserRef.h"

/// \file
/// What the screens of tournaments and ratings are opened with.

namespace vantrel {

class GlobalEvent;
class LocationNote;
class QuestState;
enum class RatingPeriod : int32_t;
enum class TournamentStatsType : int32_t;

VANTREL_ENUM(TournamentTab, int32_t, Description = 0, PersonalRating = 1, AllianceRating = 2, AllianceMembersRating = 3)

/// `FormType::TournamentForm`
class TournamentFormState : public Object {
public:
    UserRef<QuestState> Tournament;
    /// Follows the player.
    TournamentTab TabToOpen = TournamentTab::Description;
    explicit TournamentFormState(const UserRef<QuestState>& tournament) : Tournament(tournament) {}
};

/// `FormType::TournamentTeaserForm`: a tournament that hasn't begun.
class TournamentTeaserState : public Object {
public:
    Ref<const GlobalEvent> Event;
    explicit TournamentTeaserState(const Ref<const GlobalEvent>& event) : Event(event) {}
};

VANTREL_ENUM(FlagsTournamentTab, int32_t, Description = 0, FlagsInfo = 1, AllianceRating = 2)
/// Of `FlagsTournamentTab::FlagsInfo`
VANTREL_ENUM(TournamentFlagsTab, int32_t, OtherAlliancesFlags = 0, CurrentAllianceFlag = 1)

/// `FormType::FlagsTournamentForm`
class FlagsTournamentState : public Object {
public:
    UserRef<QuestState> Tournament;
    // Both follow the player.
    FlagsTournamentTab TabToOpen;
    TournamentFlagsTab FlagsTabToOpen;
    explicit FlagsTournamentState(const UserRef<QuestState>& tournament,
                                  FlagsTournamentTab tab = FlagsTournamentTab::Description,
                                  TournamentFlagsTab flagsTab = TournamentFlagsTab::OtherAlliancesFlags)
        : Tournament(tournament), TabToOpen(tab), FlagsTabToOpen(flagsTab) {}
};

VANTREL_ENUM(CvcTournamentTab, int32_t, Info = 0, Tournament = 1, Rewards = 2, Ranking = 3)
/// Of `CvcTournamentTab::Rewards`
VANTREL_ENUM(CvcRewardsTab, int32_t, RoundReward = 0, PersonalContribution = 1, TournamentReward = 2)

/// `FormType::CvcTournamentForm`: alliance against alliance, either the round that runs or a tournament that hasn't
/// begun.
class CvcTournamentState : public Object {
public:
    UserRef<QuestState> Round;
    Ref<const GlobalEvent> Event;
    // Both follow the player.
    CvcTournamentTab TabToOpen = CvcTournamentTab::Info;
    CvcRewardsTab RewardsTabToOpen = CvcRewardsTab::RoundReward;

    /// Of a round that is over it shows the reward.
    CvcTournamentState(const UserReadGuard& user, const UserRef<QuestState>& round);
    explicit CvcTournamentState(const Ref<const GlobalEvent>& event) : Event(event) {}
};

/// `FormType::OwnRatingForm`: how a player stands.
class OwnRatingState : public Object {
public:
    int64_t UserId;
    RatingPeriod Period;
    OwnRatingState(int64_t userId, RatingPeriod period) : UserId(userId), Period(period) {}
};

/// `PopupType::TournamentCallToActionPopup`
class TournamentCallToActionState : public Object {
public:
    TournamentStatsType Type;
    explicit TournamentCallToActionState(TournamentStatsType type) : Type(type) {}
    /// Whether there is something to tell.
    static bool Has(TournamentStatsType type);
};

/// `PopupType::CooloffAlertPopup`
class CooloffAlertState : public Object {
public:
    Ref<const LocationNote> City;
    explicit CooloffAlertState(const Ref<const LocationNote>& city) : City(city) {}
};

/// Opens the screen that shows such a tournament.
void OpenTournament(const UserRef<QuestState>& tournament);

}
