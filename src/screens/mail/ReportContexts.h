#pragma once

#include "base/Enum.h"
#include "screens/alliance/AllianceInfoContexts.h"
#include "screens/controls/AvatarContexts.h"
#include "screens/controls/ResourcesContext.h"
#include "screens/rewards/TrophyItemContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class AdvisersReportsHelper;
class Message;
class RaidLocation;

/// A row for a report in the mail.
class BaseReportContext : public Context {
    VANTREL_OBJECT(BaseReportContext)
public:
    int64_t MessageId = 0;
    BoolProperty IsRead;
    /// True while the row has a button that deletes the report.
    BoolProperty IsInEditMode;
    /// The type of the report. Each derived class defines its own types.
    IntProperty ReportType;
    StringProperty DateTime;
    StringProperty Message;
    Child<AvatarExtendedContext> AvatarContext;
    /// True if the row shows a pointer, because a quest or the tutorial asks the player to open this report.
    BoolProperty WizardTarget;
    /// True if a tap has an effect: it marks the report as read or opens another screen.
    BoolProperty CanTap;

    void Set(const UserReadGuard& user, const Ref<vantrel::Message>& message);
    void MarkAsRead();
    virtual void Delete();
    virtual void ShowDetails() { MarkAsRead(); }

protected:
    virtual const AdvisersReportsHelper& Adviser() const;
    /// Called by `Set`. Sets `ReportType`, the picture, and the properties that only the derived class has.
    virtual void Show(const UserReadGuard& user, const Ref<vantrel::Message>& message) = 0;
    /// Returns true if a tap opens another screen.
    virtual bool OpensScreen() const { return false; }
};

/// A row for a report about research, a raid location, a teleport, a joint attack or a similar topic.
class ScientificReportItemContext : public BaseReportContext {
    VANTREL_OBJECT(ScientificReportItemContext)
public:
    VANTREL_NESTED_ENUM(Type, int32_t, None = -1, TechnologyResearched = 0, DrawingPartResearched = 1,
                        RaidLocationAdded = 2, TeleportSuccess = 3, TeleportFailed = 4,
                        DynamicMineTargetMineHasExpired = 5, ExternalBuildingBroken = 6, ExternalBuildingMoved = 7,
                        AllianceCityMoved = 8, CooperativeAttackChanged = 9, ForeignCooperativeAttackChanged = 10,
                        GeneralsLimitViolation = 11)
    void Delete() override;
    void ShowDetails() override;

protected:
    void Show(const UserReadGuard& user, const Ref<vantrel::Message>& message) override;
    bool OpensScreen() const override { return IsResearch() || _locationId; }

private:
    Type ShowSubject(const UserReadGuard& user, const vantrel::Message& message);
    bool IsResearch() const;

    int64_t _locationId = 0;
    int32_t _technologyId = 0;
};

/// A row for a report about a caravan or an alliance.
class SocialReportItemContext : public BaseReportContext {
    VANTREL_OBJECT(SocialReportItemContext)
public:
    VANTREL_NESTED_ENUM(Type, int32_t, None = -1, ResourcesArrived = 0, AllianceAccepted = 1, AllianceDeclined = 2,
                        AllianceAchievementCompleted = 3, AllianceRemoved = 4, AllianceRankChanged = 5,
                        OwnTroopsReturnedFromNonAlly = 6)
    Child<ResourcesContext> Resources;
    /// The achievement that the report is about.
    Child<AchieveItemContext> AllianceAchievement;
    BoolProperty HasAchievement;

    /// Marks the report as read and opens the alliance that it is about. If the report names no alliance, or if the
    /// player isn't in one, opens the list of alliances.
    void ShowDetails() override;

protected:
    void Show(const UserReadGuard& user, const Ref<vantrel::Message>& message) override;
    bool OpensScreen() const override;

private:
    std::optional<int64_t> _allianceId;
};

/// A row for a report about a general's fight against a monster.
class MonstersVantrelReportItemContext : public BaseReportContext {
    VANTREL_OBJECT(MonstersVantrelReportItemContext)
public:
    Child<ContextList<TrophyItemContext>> RewardsList;
    /// The energy and the experience that the player has won. "" if there are none.
    StringProperty EnergyPointsReward, ExperienceGained;
    BoolProperty ShowRewards;
    /// The energy that the player must pay for another attack on the monster.
    IntProperty HitPrice;
    BoolProperty IsMonsterAvailable, IsCriticalHit;
    StringProperty HpLeft, MaxHp;
    /// The type of the general. The file name of the general's picture is this number.
    IntProperty GeneralType;

    void OnSendGeneral();

protected:
    void Show(const UserReadGuard& user, const Ref<vantrel::Message>& message) override;

private:
    int64_t _monsterId = 0;
};

}
