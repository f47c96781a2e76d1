#pragma once

#include "screens/controls/TimeControls.h"
#include "screens/forms/TournamentStates.h"
#include "screens/tournaments/TournamentRatingTabs.h"
#include "screens/tournaments/TournamentRewardContexts.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/TabsContext.h"

namespace vantrel {

/// A number of points from which on the prizes are multiplied.
class TournamentProgressItemContext : public SimpleContext {
    VANTREL_OBJECT(TournamentProgressItemContext)
    struct Params {
        int64_t Points;
        double Multiplier;
        bool IsReached;
    };
    StringProperty RangeValue;  // the multiplier
    StringProperty PointsValue;
    BoolProperty IsReached;

    void Set(const Params& params);
};

/// How the points multiply the prizes, or why they don't.
class TournamentProgressContext : public SimpleContext {
    VANTREL_OBJECT(TournamentProgressContext)
    DoubleProperty ProgressValue, BonusScaleCoef;
    StringProperty DescriptionText, AdditionalWarning;
    BoolProperty MultiplierVisibility;
    BoolProperty NeedsAlliance;
    /// Whose size the multiplier depends on.
    BoolProperty IsAllianceTournament;
    Child<AllianceNoteContext> OwnAlliance;
    /// Until the player is a full member of his alliance.
    Child<CountdownTimerContext> TraineeTimer;
    Child<ContextList<TournamentProgressItemContext>> RangeItemsList;

    void Set(const UserReadGuard& user, const TournamentInfo& tournament);
    void OnOpenEmbassyForm();
};

/// What one deed brings: "One tank", "10 points".
class PointsInfoItemContext : public SimpleContext {
    VANTREL_OBJECT(PointsInfoItemContext)
    StringProperty ActionDescription, ActionPointsRange;
    /// Of a text that has both.
    void Set(const char* key);
};

/// A way to earn points, and what the player has earned so.
class TournamentRequirmentItemContext : public SimpleContext {
    VANTREL_OBJECT(TournamentRequirmentItemContext)
public:
    struct Params {
        TournamentStatsType StatisticsType;
        int64_t CollectedPoints;
        bool PointsVisibility = true;
        /// Leads to the flags.
        Action<> ShowFlags = {};
    };
    StringProperty Name, ButtonText, CollectedPoints;
    BoolProperty PointsVisibility;
    // Points by deeds. All rows of a kind are folded together, also in later games.
    BoolProperty HasPointsInfo, IsExpandedDetails;
    Child<PointsInfoItemContext> HeaderItem;
    Child<ContextList<PointsInfoItemContext>> PointsInfoItems;

    void Set(const Params& params);
    /// Goes where it is done.
    void OnClick();
    void DetailsClicked();

private:
    Params _params{};
};

/// The tournament itself: how it is won, what it brings, and at the end how it went.
class TournamentInfoContext : public TournamentTabContext {
    VANTREL_OBJECT(TournamentInfoContext)
public:
    StringProperty TournamentTitle, InfoText, GeneralInfoText;
    BoolProperty ShowInfo, IsCompleted;
    /// What is told of losses at towers concerns the player.
    BoolProperty MassacreTextVisibility;
    Child<CountdownTimerContext> Duration;
    Child<TournamentProgressContext> Progress;
    Child<ContextList<TournamentRequirmentItemContext>> RequirmentsList;
    /// Of the alliance's points, where it wins rewards by them.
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

/// A tournament, with its ratings.
class TournamentContext : public FormContext<TournamentFormState> {
    VANTREL_OBJECT(TournamentContext)
public:
    /// Which ratings there are.
    BoolProperty UserPointsExistance, AllianceRatingVisibility, AllianceMembersRankingActivity;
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
