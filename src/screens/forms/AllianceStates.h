#pragma once

#include <cstdint>

#include "base/Action.h"
#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/ToOpen.h"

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

/// Opens the screen of an alliance's city.
class AllianceCityInfoState : public StateFor<FormType::AllianceCityInfoForm> {
public:
    AllianceCityTab TabToOpen;
    explicit AllianceCityInfoState(AllianceCityTab tab = AllianceCityTab::Info) : TabToOpen(tab) {}
};

/// Opens the popup that shows the technologies that are required for `Level` of the technology `TechTypeId`. Levels
/// start at 1.
class AllianceCityTechnologyState : public StateFor<PopupType::AllianceCityRequiredTechnologiesPopup> {
public:
    int32_t TechTypeId;
    int32_t Level;
    AllianceCityTechnologyState(int32_t typeId, int32_t level) : TechTypeId(typeId), Level(level) {}
};

/// Opens the screen where an alliance decides which members may send the troops of others home from its towers.
class TowerTroopsPermissionsState : public StateFor<FormType::TowerTroopsPermissionsForm> {
public:
    /// Selects the permission to edit. If true, the screen shows which members may send home all troops in a tower. If
    /// false, it shows which members may send home the troops in a single slot.
    bool IsReturnAttackPermissions = true;
    TowerTroopsPermissionsState() = default;
    explicit TowerTroopsPermissionsState(bool isReturnAttackPermissions)
        : IsReturnAttackPermissions(isReturnAttackPermissions) {}
};

/// Opens the screen of a mission that the members of an alliance do together.
class AllianceMissionFormState : public StateFor<FormType::AllianceMissionForm> {
public:
    int64_t MissionId = 0;
    AllianceMissionFormState() = default;
    explicit AllianceMissionFormState(int64_t missionId) : MissionId(missionId) {}
};

/// Opens the popup that shows an achievement of an alliance and the reward for it.
class AllianceAchievementPopupState : public StateFor<PopupType::AllianceAchievementPopup> {
public:
    int64_t AllianceId = 0;
    AllianceAchievementTypeId AchievementTypeId{};
    int32_t Level = 0;
    int64_t Value = 0;
    bool UserCanTakeBonus = false;
    /// Called after the player has claimed the reward.
    Action<> ApplyBonusCallback;
};

/// Opens the screen where the player writes to members of the alliance. `RankIds` are the ranks of the members who
/// receive the message.
class AllianceBroadcastMessageState : public StateFor<FormType::AllianceBroadcastMessageForm> {
public:
    List<AllianceMemberRankId> RankIds;
    AllianceBroadcastMessageState() = default;
    explicit AllianceBroadcastMessageState(const List<AllianceMemberRankId>& ranks) : RankIds(ranks) {}
};

/// Opens the popup where the player changes the rank of a member of the alliance.
class ChangeRankState : public StateFor<PopupType::ChangeRankPopup> {
public:
    int64_t UserId = 0;
    AllianceMemberRankId Rank{};
    ChangeRankState() = default;
    ChangeRankState(int64_t userId, AllianceMemberRankId rank) : UserId(userId), Rank(rank) {}
};

}
