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

/// So many points of a mission, and the chest for them.
class AllianceMissionBonusItemContext : public SimpleContext {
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
    // What the alliance's city gets besides.
    BoolProperty HasAllianceBonus;
    DoubleProperty CashCount, TechPointsCount;

    void Set(const UserReadGuard& user, const Params& params);
};

/// What the alliance does together for a time, and what it brings.
class AllianceMissionInfoContext : public RefreshableContext {
    VANTREL_OBJECT(AllianceMissionInfoContext)
public:
    StringProperty TextTitle, Duration, Text, BottomButtonText;
    /// What to do for points, while it runs.
    StringProperty MissionText;
    StringProperty Picture;
    StringProperty TotalCollected;
    /// From 0 to 1, where each step has an equal share.
    DoubleProperty ProgressValue;
    BoolProperty MissionCompleted, HasReward;
    /// It is about daily quests, which the player doesn't have yet.
    BoolProperty ShowBottomInfo;
    /// What the alliance's city got of a completed one.
    BoolProperty HasAllianceBonus;
    DoubleProperty CashCount, TechPointsCount;
    Child<ContextList<AllianceMissionBonusItemContext>> StepBonusesList;

    int64_t MissionId = 0;

    /// To where points are made.
    void OnClickFirstButton();
    /// To the chests that were won.
    void OnComplete();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void ReportEnd(const UserReadGuard& user);
    void ShowCityShare(const UserReadGuard& user, const AllianceMission& mission);

    AllianceMissionStatsType _type{};
    EventSubscriber _events;
};

/// What a member did for a mission.
class AllianceMissionRatingItemContext : public SimpleContext {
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
    /// Only the player's own row, or all again.
    void OnShowUser();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    String _searched = "";  // not what is just being typed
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
