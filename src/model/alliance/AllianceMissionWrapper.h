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

/// The missions that the alliance's members complete together. Functions return null if there is no such mission. The
/// progress also includes actions of the player that the server hasn't counted yet.
class AllianceMissionWrapper : public BaseAllianceWrapper {
public:
    using BaseAllianceWrapper::BaseAllianceWrapper;

    const UserEvent<> OnChanged{"AllianceMissionWrapper.OnChanged"};
    const UserEvent<Ref<AllianceMission>> OnMissionChanged{"AllianceMissionWrapper.OnMissionChanged"};

    void Initialize(const Ref<vantrel::Alliance>& alliance) override;

    bool HasData() const;
    /// Returns the alliance's missions, or an empty list if there are none.
    List<Ref<AllianceMission>> GetAllianceMissions() const;
    Ref<AllianceMission> GetAllianceMission(int64_t id) const;
    Ref<AllianceMission> GetLastAllianceMission() const;
    /// Returns the newest mission if it is still in progress, and null otherwise.
    Ref<AllianceMission> GetCurrentMission() const;
    /// Returns what the player has already seen of this mission. Each alliance numbers its missions from 1, so the id
    /// of the alliance is needed too.
    Ref<AllianceMissionForUser> GetUserAllianceMission(int64_t allianceId, int64_t missionId) const;
    /// Returns the progress that is needed to complete each step of the mission. Returns null if the configuration
    /// doesn't contain the mission.
    static List<int32_t> GetAllianceMissionSteps(const AllianceMission& mission);

    double GetAllProgress(const AllianceMission& mission) const;
    double GetUserProgress(const AllianceMission& mission, int64_t userId) const;

    void ProcessBuyTroops(const SceneObjectType& type, int64_t count);

private:
    Ref<AllianceMissionData> Data() const;
    /// Returns the player's latest progress, which the server hasn't added to the alliance's data yet.
    double GetDiffProgress(AllianceMissionStatsType type) const;
    bool IsCurrent(const AllianceMission& mission) const;
};

}
