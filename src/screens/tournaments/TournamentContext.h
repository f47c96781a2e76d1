#pragma once

#include "model/quests/Scale.h"
#include "screens/controls/TimeControls.h"
#include "screens/forms/TournamentStates.h"
#include "screens/tournaments/TournamentRatingTabs.h"
#include "screens/tournaments/TournamentRewardContexts.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/TabsContext.h"

namespace vantrel {

/// A mark on the progress bar. At this number of points, the multiplier of the rewards increases.
class TournamentProgressItemContext : public Context {
    VANTREL_OBJECT(TournamentProgressItemContext)
    struct Params {
        int64_t Points;
        double Multiplier;
        bool IsReached;
    };
    StringProperty RangeValue;  // multiplier
    StringProperty PointsValue;
    BoolProperty IsReached;

    void Set(const Params& params);
};

/// Shows by how much the player's or the alliance's points multiply the rewards. If the points don't multiply the
/// rewards, shows the reason, for example that the player has no alliance.
class TournamentProgressContext : public Context {
    VANTREL_OBJECT(TournamentProgressContext)
    DoubleProperty ProgressValue, BonusScaleFactor;
    StringProperty DescriptionText, AdditionalWarning;
    BoolProperty MultiplierVisibility;
    BoolProperty NeedsAlliance;
    /// True if the multiplier depends on the points of the player's alliance.
    BoolProperty IsAllianceTournament;
    Child<AllianceNoteContext> OwnAlliance;
    /// The time until the player is a full member of the alliance.
    Child<CountdownTimerContext> TraineeTimer;
    Child<ContextList<TournamentProgressItemContext>> RangeItemsList;

    void Set(const UserReadGuard& user, const TournamentInfo& tournament);
    void OnOpenEmbassyForm();

private:
    void ShowMultipliers(const PointsScale& scale, int64_t points);
};

/// A line that says how many points an action brings, for example "Aircraft" and "most points".
class PointsInfoItemContext : public Context {
    VANTREL_OBJECT(PointsInfoItemContext)
    StringProperty ActionDescription, ActionPointsRange;
    /// Fills both properties from the text with this localization key, for example "Aircraft[VAL]most points". The
    /// characters "[VAL]" separate the action from the points.
    void Set(const char* key);
};

/// A row for a way to earn points, with the points that the player has earned this way.
class TournamentRequirementItemContext : public Context {
    VANTREL_OBJECT(TournamentRequirementItemContext)
public:
    struct Params {
        TournamentStatsType StatisticsType;
        int64_t CollectedPoints;
        bool PointsVisibility = true;
        /// Opens the tab with the flags. Set only in tournaments for flags.
        Action<> ShowFlags = {};
    };
    StringProperty Name, ButtonText, CollectedPoints;
    BoolProperty PointsVisibility;
    // `HasPointsInfo` is true if the row explains how many points the action brings. `HeaderItem` contains the summary
    // of this explanation, and `PointsInfoItems` contains the details. `IsExpandedDetails` is true while the details
    // are visible. The player can hide them with a tap.
    BoolProperty HasPointsInfo, IsExpandedDetails;
    Child<PointsInfoItemContext> HeaderItem;
    Child<ContextList<PointsInfoItemContext>> PointsInfoItems;

    void Set(const Params& params);
    /// Opens the screen where the player can earn points in this way, for example the map.
    void OnClick();
    void DetailsClicked();

private:
    Params _params{};
};

/// The tab with information about the tournament. It shows how to earn points and the rewards. At the end it shows the
/// result.
class TournamentInfoContext : public TournamentTabContext {
    VANTREL_OBJECT(TournamentInfoContext)
public:
    StringProperty TournamentTitle, InfoText, GeneralInfoText;
    BoolProperty ShowInfo, IsCompleted;
    /// True if the player needs the text about troops that are lost in fights for towers. While the tournament is
    /// running, players without an alliance don't need it, because only alliances fight for towers.
    BoolProperty MassacreTextVisibility;
    Child<CountdownTimerContext> Duration;
    Child<TournamentProgressContext> Progress;
    Child<ContextList<TournamentRequirementItemContext>> RequirementsList;
    /// Says how many points the player has earned for the alliance. "" if the alliance's points bring no rewards.
    StringProperty OwnShare;
    Child<TournamentRewardContext> Reward;
    Child<TournamentCompletedInfoContext> CompletedInfo;

    void OnShowInfo() { ShowInfo.Set(!ShowInfo); }

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Show(const UserReadGuard& user, const TournamentInfo& tournament) override;

private:
    void ShowRunning(const UserReadGuard& user, const TournamentInfo& tournament);
};

class TournamentContext : public FormContext<TournamentFormState> {
    VANTREL_OBJECT(TournamentContext)
public:
    /// True if the tab with the ranking of players is visible.
    BoolProperty HasPersonalRewards;
    /// True if the tab with the ranking of alliances is visible.
    BoolProperty AllianceRatingVisibility;
    /// True if the tab that ranks the members of the player's alliance is visible.
    BoolProperty AllianceMembersRankingActivity;
    Child<TabsContext> Tabs;

    TournamentContext();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void OnTabChanged() { CurrentState->TabToOpen = TournamentTab{Tabs->Index()}; }
    const Action<> _onTabChanged{this, &TournamentContext::OnTabChanged};
};

}
