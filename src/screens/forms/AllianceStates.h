#pragma once

#include <cstdint>

#include "base/Action.h"
#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"

/// \file
/// Parameters for opening screens and popups about alliances. `PlayerStates.h` contains some more.

namespace vantrel {

enum class AllianceAchievementTypeId : int32_t;
enum class AllianceMemberRankId : int32_t;

/// Parameters for opening screens that show one alliance: `FormType::AllianceInfoForm`, `AllianceSettingsForm`,
/// `AllianceEmittersForm`, `AllianceEffectsForm`, `AnotherClanFlagsForm` and `PopupType::AllianceEffectsPopup`.
class AllianceFormState : public Object {
public:
    int64_t AllianceId = -1;
    AllianceFormState() = default;
    explicit AllianceFormState(int64_t allianceId) : AllianceId(allianceId) {}
};

/// Tabs inside the tab `EmbassyTab::Alliances`.
VANTREL_ENUM(AlliancesTab, int32_t, AlliancesList = 0, EnterToAlliance = 1, CitiesList = 2)

VANTREL_ENUM(AllianceMembersTab, int32_t, Members = 0, Requests = 1, Invited = 2)

VANTREL_ENUM(AllianceCityTab, int32_t, Info = 0, Units = 1, Technologies = 2, History = 3)

/// Parameters for opening `FormType::AllianceCityInfoForm`, the screen of an alliance's city.
class AllianceCityInfoState : public Object {
public:
    AllianceCityTab TabToOpen;
    explicit AllianceCityInfoState(AllianceCityTab tab = AllianceCityTab::Info) : TabToOpen(tab) {}
};

/// Parameters for opening `PopupType::AllianceCityRequiredTechnologiesPopup`. This popup shows the technologies that
/// are required for `Level` of the technology `TechTypeId`. Levels start at 1.
class AllianceCityTechnologyState : public Object {
public:
    int32_t TechTypeId;
    int32_t Level;
    AllianceCityTechnologyState(int32_t typeId, int32_t level) : TechTypeId(typeId), Level(level) {}
};

/// Parameters for opening `FormType::TowerTroopsPermissionsForm`, where an alliance decides which members may send the
/// troops of others home from its towers.
class TowerTroopsPermissionsState : public Object {
public:
    /// Selects the permission to edit. If true, the screen shows which members may send home all troops in a tower. If
    /// false, it shows which members may send home the troops in a single slot.
    bool IsReturnAttackPermissions = true;
    TowerTroopsPermissionsState() = default;
    explicit TowerTroopsPermissionsState(bool isReturnAttackPermissions)
        : IsReturnAttackPermissions(isReturnAttackPermissions) {}
};

/// Parameters for opening `FormType::AllianceMissionForm`, the screen of a mission that the members of an alliance do
/// together.
class AllianceMissionFormState : public Object {
public:
    int64_t MissionId = 0;
    AllianceMissionFormState() = default;
    explicit AllianceMissionFormState(int64_t missionId) : MissionId(missionId) {}
};

/// Parameters for opening `PopupType::AllianceAchievementPopup`. It shows an achievement of an alliance and the reward
/// for it.
class AllianceAchievementPopupState : public Object {
public:
    int64_t AllianceId = 0;
    AllianceAchievementTypeId AchievementTypeId{};
    int32_t Level = 0;
    int64_t Value = 0;
    bool UserCanTakeBonus = false;
    /// Called after the player has claimed the reward.
    Action<> ApplyBonusCallback;
};

/// Parameters for opening `FormType::AllianceBroadcastMessageForm`. `RankIds` are the ranks of the members who receive
/// the message.
class AllianceBroadcastMessageState : public Object {
public:
    List<AllianceMemberRankId> RankIds;
    AllianceBroadcastMessageState() = default;
    explicit AllianceBroadcastMessageState(const List<AllianceMemberRankId>& ranks) : RankIds(ranks) {}
};

/// Parameters for opening `PopupType::ChangeRankPopup`, where the player changes the rank of a member of the alliance.
class ChangeRankState : public Object {
public:
    int64_t UserId = 0;
    AllianceMemberRankId Rank{};
    ChangeRankState() = default;
    ChangeRankState(int64_t userId, AllianceMemberRankId rank) : UserId(userId), Rank(rank) {}
};

}
