#pragma once

#include <cstdint>

#include "base/List.h"
#include "core/UserEvent.h"
#include "model/alliance/BaseAllianceWrapper.h"

namespace vantrel {

class AllianceAchievementData;
class AllianceMission;
class AllianceMissionData;
class AllianceMissionForUser;
class SceneObjectType;
enum class AllianceMissionStatsType : int32_t;

/// What the alliance does together for a time. What isn't there is null. Progress has the player's own deeds in it that
/// the alliance hasn't counted yet.
class AllianceMissionWrapperReadOnly : public BaseAllianceWrapper {
public:
    using BaseAllianceWrapper::BaseAllianceWrapper;

    const UserEvent<> OnChanged{"AllianceMissionWrapper.OnChanged"};
    const UserEvent<Ref<AllianceMission>> OnMissionChanged{"AllianceMissionWrapper.OnMissionChanged"};

    void Initialize(const Ref<vantrel::Alliance>& alliance) override;

    bool HasData() const;
    /// Never absent.
    List<Ref<AllianceMission>> GetAllianceMissions() const;
    Ref<AllianceMission> GetAllianceMission(int64_t id) const;
    Ref<AllianceMission> GetLastAllianceMission() const;
    /// The last one, while it runs.
    Ref<AllianceMission> GetCurrentMission() const;
    /// What the player saw of it.
    Ref<AllianceMissionForUser> GetUserAllianceMission(int64_t allianceId, int64_t missionId) const;
    /// What each step takes; absent for a mission that the configuration doesn't know.
    static List<int32_t> GetAllianceMissionSteps(const AllianceMission& mission);

    double GetAllProgress(const AllianceMission& mission) const;
    double GetUserProgress(const AllianceMission& mission, int64_t userId) const;

private:
    Ref<AllianceMissionData> Data() const;
    /// What the player did that the alliance doesn't know.
    double GetDiffProgress(AllianceMissionStatsType type) const;
    bool IsCurrent(const AllianceMission& mission) const;
};

class AllianceMissionWrapper : public AllianceMissionWrapperReadOnly {
public:
    using AllianceMissionWrapperReadOnly::AllianceMissionWrapperReadOnly;

    void ProcessBuyTroops(const SceneObjectType& type, int64_t count);
};

}
