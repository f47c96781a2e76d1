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

/// A report in a list of the mail.
class BaseReportContext : public SimpleContext {
    VANTREL_OBJECT(BaseReportContext)
public:
    int64_t MessageId = 0;
    BoolProperty IsRead;
    /// Reports can be deleted now.
    BoolProperty IsInEditMode;
    /// What the report is about; each kind of report has its own numbers.
    IntProperty ReportType;
    StringProperty DateTime;
    StringProperty Message;
    Child<AvatarExtendedContext> AvatarContext;
    /// A quest or the tutorial is about this report.
    BoolProperty WizardTarget;
    /// It isn't read yet, or leads on to something.
    BoolProperty CanTap;

    void Set(const UserReadGuard& user, const Ref<vantrel::Message>& message);
    void MarkAsRead();
    virtual void Delete();
    virtual void ShowDetails() { MarkAsRead(); }

protected:
    virtual const AdvisersReportsHelper& Adviser() const;
    /// What its kind has besides.
    virtual void Show(const UserReadGuard& user, const Ref<vantrel::Message>& message) = 0;
    /// A tap on it does more than to mark it as read.
    virtual bool LeadsOn() const { return false; }
};

/// Research, raid locations, teleports, joint attacks.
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
    bool LeadsOn() const override { return IsResearch() || _locationId; }

private:
    Type ShowSubject(const UserReadGuard& user, const vantrel::Message& message);
    bool IsResearch() const;

    int64_t _locationId = 0;
    int32_t _technologyId = 0;
};

/// Caravans and the alliance.
class SocialReportItemContext : public BaseReportContext {
    VANTREL_OBJECT(SocialReportItemContext)
public:
    VANTREL_NESTED_ENUM(Type, int32_t, None = -1, ResourcesArrived = 0, AllianceAccepted = 1, AllianceDeclined = 2,
                        AllianceAchievementCompleted = 3, AllianceRemoved = 4, AllianceRankChanged = 5,
                        OwnTroopsReturnedFromNonAlly = 6)
    Child<ResourcesContext> Resources;
    /// What the alliance has achieved.
    Child<AchieveItemContext> AllianceAchievement;
    BoolProperty HasAchievement;

    /// The alliance, or where the player finds one.
    void ShowDetails() override;

protected:
    void Show(const UserReadGuard& user, const Ref<vantrel::Message>& message) override;
    bool LeadsOn() const override;

private:
    std::optional<int64_t> _allianceId;
};

/// A general's fight with a monster.
class MonstersVantrelReportItemContext : public BaseReportContext {
    VANTREL_OBJECT(MonstersVantrelReportItemContext)
public:
    Child<ContextList<TrophyItemContext>> RewardsList;
    /// "" for none.
    StringProperty EnergyPointsReward, ExperienceGained;
    BoolProperty ShowRewards;
    /// The energy that another attack takes.
    IntProperty HitPrice;
    BoolProperty IsMonsterAvailable, IsCriticalHit;
    StringProperty HpLeft, MaxHp;
    /// The general, as his picture is called.
    IntProperty GeneralType;

    void OnSendGeneral();

protected:
    void Show(const UserReadGuard& user, const Ref<vantrel::Message>& message) override;

private:
    int64_t _monsterId = 0;
};

}
