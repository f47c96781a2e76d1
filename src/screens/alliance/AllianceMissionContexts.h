#pragma once

#include "screens/controls/AvatarContexts.h"
#include "screens/controls/InputControls.h"
#include "screens/forms/AllianceStates.h"
#include "screens/rewards/TrophyItemContext.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/TabsContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class AllianceMission;
enum class AllianceMemberRankId : int32_t;
enum class AllianceMissionStatsType : int32_t;

/// A step of an alliance mission. Shows the required points and the chest that the members get.
class AllianceMissionBonusItemContext : public Context {
    VANTREL_OBJECT(AllianceMissionBonusItemContext)
public:
    struct Params {
        int32_t Index;
        int32_t Points;
        bool IsReached;
    };
    IntProperty Index;
    StringProperty Points;
    BoolProperty StepBonusState;
    StringProperty ChestName;
    Child<ContextList<TrophyItemContext>> Items;
    // The cash and technology points that the alliance's city gets for this step, if there are any.
    BoolProperty HasAllianceBonus;
    DoubleProperty CashCount, TechPointsCount;

    void Set(const UserReadGuard& user, const Params& params);
};

/// The tab with information about an alliance mission. The members collect points together for a limited time.
class AllianceMissionInfoContext : public RefreshableContext {
    VANTREL_OBJECT(AllianceMissionInfoContext)
public:
    StringProperty TextTitle, Duration, Text, BottomButtonText;
    /// Explains how the player can earn points. Only set while the mission is running.
    StringProperty MissionText;
    StringProperty Picture;
    StringProperty TotalCollected;
    /// The progress of the mission from 0 to 1. Each step has an equal share of the progress, even if the step needs
    /// more points than others.
    DoubleProperty ProgressValue;
    BoolProperty MissionCompleted, HasReward;
    /// True if the player can open chests from this mission or an earlier one.
    BoolProperty HasChests;
    /// True if the mission is about daily quests and the player's level is too low for them.
    BoolProperty ShowBottomInfo;
    /// The cash and technology points that the alliance's city has received for the mission, if there are any.
    BoolProperty HasAllianceBonus;
    DoubleProperty CashCount, TechPointsCount;
    Child<ContextList<AllianceMissionBonusItemContext>> StepBonusesList;

    int64_t MissionId = 0;

    /// Opens the screen where the player can earn points.
    void OnClickFirstButton();
    /// Opens the player's items, which contain the chests from the mission.
    void OnComplete();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void ReportEnd(const UserReadGuard& user);
    void ShowCityShare(const UserReadGuard& user, const AllianceMission& mission);
    void ShowSteps(const UserReadGuard& user, const AllianceMission& mission);

    AllianceMissionStatsType _type{};
    EventSubscriber _events;
};

/// A row for a member, with the points that this member has earned for the mission.
class AllianceMissionRatingItemContext : public Context {
    VANTREL_OBJECT(AllianceMissionRatingItemContext)
public:
    struct Params {
        int64_t UserId = 0;
        double Points = 0;
        AllianceMemberRankId Rank{};
        bool IsYou = false;
        int32_t Place = 0;
    };
    Child<vantrel::AvatarContext> AvatarContext;
    StringProperty Name, RankName, Coords, Points;
    IntProperty Place;
    BoolProperty IsYou;

    void Set(const UserReadGuard& user, const Params& params);
};

class AllianceMissionRatings : public RefreshableContext {
    VANTREL_OBJECT(AllianceMissionRatings)
public:
    VANTREL_NESTED_ENUM(SortType, int32_t, Points = 0, Rank = 1, Level = 2, Name = 3)

    StringProperty SearchString{""}, ButtonText;
    Child<DropDownContext> MembersDropDown;
    Child<ContextList<AllianceMissionRatingItemContext>> Members;
    BoolProperty NoRatingsYet, ShowNoSuchUser, ShowMyButtonVisibility;

    int64_t MissionId = 0;

    AllianceMissionRatings() { MembersDropDown->OnItemSelected.Subscribe(_onSorted); }
    void OnSearch();
    /// Switches between the player's own row and all rows.
    void OnShowUser();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    String _searched = "";  // set when the search button is tapped, not while the player is typing
    bool _showsOnlyUser = false;
    const Action<> _onSorted{this, &AllianceMissionRatings::MarkAsDirty};
};

class AllianceMissionContext : public FormContext<AllianceMissionFormState> {
    VANTREL_OBJECT(AllianceMissionContext)
public:
    Child<AllianceMissionInfoContext> Info;
    Child<AllianceMissionRatings> Ratings;
    Child<TabsContext> Tabs;

    AllianceMissionContext();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
