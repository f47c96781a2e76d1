#pragma once

#include <cstdint>

#include "base/Action.h"
#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"

/// \file
/// What the screens and popups of alliances are opened with. Others are in `PlayerStates.h`.

namespace vantrel {

enum class AllianceAchievementTypeId : int32_t;
enum class AllianceMemberRankId : int32_t;

/// What shows one alliance: `FormType::AllianceInfoForm`, `AllianceSettingsForm`, `AllianceEmittersForm`,
/// `AllianceEffectsForm`, `AnotherClanFlagsForm`, and `PopupType::AllianceEffectsPopup`.
class AllianceFormState : public Object {
public:
    int64_t AllianceId = -1;
    AllianceFormState() = default;
    explicit AllianceFormState(int64_t allianceId) : AllianceId(allianceId) {}
};

/// Tabs within the embassy's `EmbassyTab::Alliances`.
VANTREL_ENUM(AlliancesTab, int32_t, AlliancesList = 0, EnterToAlliance = 1, CitiesList = 2)

VANTREL_ENUM(AllianceMembersTab, int32_t, Members = 0, Requests = 1, Invited = 2)

VANTREL_ENUM(AllianceCityTab, int32_t, Info = 0, Units = 1, Technologies = 2, History = 3)

/// `FormType::AllianceCityInfoForm`
class AllianceCityInfoState : public Object {
public:
    AllianceCityTab TabToOpen;
    explicit AllianceCityInfoState(AllianceCityTab tab = AllianceCityTab::Info) : TabToOpen(tab) {}
};

/// `PopupType::AllianceCityRequiredTechnologiesPopup`: a level of a technology, from 1 on.
class AllianceCityTechnologyState : public Object {
public:
    int32_t TechTypeId;
    int32_t Level;
    AllianceCityTechnologyState(int32_t typeId, int32_t level) : TechTypeId(typeId), Level(level) {}
};

/// `FormType::TowerTroopsPermissionsForm`
class TowerTroopsPermissionsState : public Object {
public:
    /// Who may call troops back from towers, or else from their slots.
    bool IsReturnAttackPermissions = true;
    TowerTroopsPermissionsState() = default;
    explicit TowerTroopsPermissionsState(bool isReturnAttackPermissions)
        : IsReturnAttackPermissions(isReturnAttackPermissions) {}
};

/// `FormType::AllianceMissionForm`
class AllianceMissionFormState : public Object {
public:
    int64_t MissionId = 0;
    AllianceMissionFormState() = default;
    explicit AllianceMissionFormState(int64_t missionId) : MissionId(missionId) {}
};

/// `PopupType::AllianceAchievementPopup`
class AllianceAchievementPopupState : public Object {
public:
    int64_t AllianceId = 0;
    AllianceAchievementTypeId AchievementTypeId{};
    int32_t Level = 0;
    int64_t Value = 0;
    bool UserCanTakeBonus = false;
    /// After he took it.
    Action<> ApplyBonusCallback;
};

/// `FormType::AllianceBroadcastMessageForm`: whom the message goes to.
class AllianceBroadcastMessageState : public Object {
public:
    List<AllianceMemberRankId> RankIds;
    AllianceBroadcastMessageState() = default;
    explicit AllianceBroadcastMessageState(const List<AllianceMemberRankId>& ranks) : RankIds(ranks) {}
};

/// `PopupType::ChangeRankPopup`
class ChangeRankState : public Object {
public:
    int64_t UserId = 0;
    AllianceMemberRankId Rank{};
    ChangeRankState() = default;
    ChangeRankState(int64_t userId, AllianceMemberRankId rank) : UserId(userId), Rank(rank) {}
};

}
