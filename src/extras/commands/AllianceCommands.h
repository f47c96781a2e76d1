/*
 * Holds the requests that change or read alliance data, each with the input or output object it
 * sends or receives. The commands built on `UserEditCmd` change the player's data in `PreEdit`
 * before the server has answered, and register undo steps that restore it. Those built directly on
 * `AllianceCmd` wait: their `OnOkPartial` reads the sent input again from the request and copies
 * it to the client's data. In both cases, the edits queue change events.
 */
#pragma once

#include <cstdint>
#include <optional>

#include "base/Dictionary.h"
#include "base/List.h"
#include "base/String.h"
#include "model/alliance/AllianceCityCommands.h"
#include "model/alliance/AllianceCityTypes.h"
#include "model/alliance/AllianceMembershipData.h"
#include "model/alliance/AllianceNote.h"
#include "model/alliance/AlliancePermissionData.h"
#include "model/alliance/AllianceSettingsCommands.h"
#include "model/commands/AllianceCmd.h"
#include "model/commands/UserEditCmd.h"
#include "model/map/MapPos.h"
#include "model/player/Resources.h"
#include "model/player/UserEditGuard.h"
#include "services/game/GameCmd.h"

/// \file
/// Requests about alliances that no screen sends.

namespace vantrel {

class UserReadGuard;

class AddAllianceMobilizerInput : public Object {
    VANTREL_OBJECT(AddAllianceMobilizerInput)
    int64_t AllianceId = 0;
    int32_t MobilizersCount = 0;
};

/// Gives mobilizers from the player to the alliance. Mobilizers are rewards that raise the alliance's maximum number of
/// members.
class AddAllianceMobilizerCmd : public UserEditCmd<AddAllianceMobilizerCmd, AddAllianceMobilizerInput, Void> {
public:
    AddAllianceMobilizerCmd(int64_t allianceId, int32_t mobilizersCount);

protected:
    // Checks membership first, then the alliance's limit, then the player's own stock, so the
    // first failure decides the error code. For example, with at most 10 added members and 5
    // mobilizers for each, the limit is 50. If the alliance has received 48, giving 2 passes and
    // giving 3 throws `Alliance_MembersLimitReached`.
    void Validate(const UserReadGuard& user, const Ref<AddAllianceMobilizerInput>& input) override;
    // The undo step adds the same count again instead of restoring the old total, so other changes
    // to the total in the meantime are kept.
    void PreEdit(UserEditGuard& user, const Ref<AddAllianceMobilizerInput>& input) override;
};

/// Tells the server that the player has seen the window with the alliance's bonuses today.
class AllianceBonusesWindowShownCmd : public UserEditCmd<AllianceBonusesWindowShownCmd, Void, Void> {
public:
    AllianceBonusesWindowShownCmd();

protected:
    void PreEdit(UserEditGuard& user) override;
};

class UpdateCityPermissionsInput : public Object {
    VANTREL_OBJECT(UpdateCityPermissionsInput)
    int64_t AllianceId = 0;
    int64_t UserId = 0;
    // The new state, not a switch: sending the same value twice has the same result as sending it
    // once.
    bool CanPerformCityOperations = false;
};

/// Gives a member the personal permission to manage the city, or takes it away. This permission doesn't depend on the
/// member's rank.
class UpdateCityPermissionsCmd : public AllianceCmd<UpdateCityPermissionsCmd, UpdateCityPermissionsInput, Void> {
public:
    UpdateCityPermissionsCmd(int64_t allianceId, int64_t userId, bool canPerformCityOperations);

protected:
    // The alliance and its city have separate change events, so both are queued.
    void OnOkPartial() override;
};

class BuyAllianceResourcePackInput : public Object {
    VANTREL_OBJECT(BuyAllianceResourcePackInput)
    Ref<Resources> Price;
    AllianceResourcePackType Type{};
};

class BuyAllianceResourcePackCmd : public CityPurchaseCmd<BuyAllianceResourcePackCmd, BuyAllianceResourcePackInput> {
public:
    // Clones `price`, so the request doesn't share the caller's object.
    BuyAllianceResourcePackCmd(const Resources& price, AllianceResourcePackType type);

protected:
    // Looks up the pack before it asks for the payment. A price that matches no pack therefore
    // gives `AllianceCity_ResourcePackNotFound`, even if the player couldn't pay it.
    void Validate(const UserReadGuard& user, const Ref<BuyAllianceResourcePackInput>& input) override;
};

class CancelAllianceRequestCmd : public UserEditCmd<CancelAllianceRequestCmd, int64_t, Void> {
public:
    explicit CancelAllianceRequestCmd(int64_t allianceId);

protected:
    // Registers the undo step only if a request was found and removed. The step keeps the removed
    // object and adds it back.
    void PreEdit(UserEditGuard& user, const int64_t& allianceId) override;
};

class AllianceRenameInput : public Object {
    VANTREL_OBJECT(AllianceRenameInput)
    int64_t AllianceId = 0;
    // At least one of the two names must be set. If both are null, `Validate` throws
    // `Alliance_InvalidName`.
    String NewName;
    String NewShortName;
};

/// Renames the alliance. A name that is null stays unchanged.
class AllianceRenameCmd : public UserEditCmd<AllianceRenameCmd, AllianceRenameInput, Void> {
public:
    AllianceRenameCmd(int64_t allianceId, const String& newName, const String& newShortName);

protected:
    void Validate(const UserReadGuard& user, const Ref<AllianceRenameInput>& input) override;
    // Copies the old names and time before it changes them, because the undo step needs them. The
    // price has its own undo step.
    void PreEdit(UserEditGuard& user, const Ref<AllianceRenameInput>& input) override;
};

class UpdateAllianceDescriptionCmd
    : public AllianceCmd<UpdateAllianceDescriptionCmd, UpdateAllianceSettingsInput, Void> {
public:
    // Reads `NewMembersEnabled` when the command is created, not when it is sent.
    explicit UpdateAllianceDescriptionCmd(const String& description);

protected:
    void OnOkPartial() override;
};

class AllianceAntigenRightsInput : public Object {
    VANTREL_OBJECT(AllianceAntigenRightsInput)
    int64_t UserId = 0;
    bool CanUseAntigen = false;
};

class ChangeAllianceMemberAntigenUsageRightsCmd
    : public AllianceCmd<ChangeAllianceMemberAntigenUsageRightsCmd, AllianceAntigenRightsInput, Void> {
public:
    ChangeAllianceMemberAntigenUsageRightsCmd(int64_t userId, bool canUseAntigen);

protected:
    void OnOkPartial() override;
};

class AllianceDiplomacyRightsInput : public Object {
    VANTREL_OBJECT(AllianceDiplomacyRightsInput)
    int64_t UserId = 0;
    bool CanMakeDiplomaticDecisions = false;
};

class ChangeAllianceMemberDiplomacyDecisionsRightsCmd
    : public AllianceCmd<ChangeAllianceMemberDiplomacyDecisionsRightsCmd, AllianceDiplomacyRightsInput, Void> {
public:
    ChangeAllianceMemberDiplomacyDecisionsRightsCmd(int64_t userId, bool canMakeDiplomaticDecisions);

protected:
    void OnOkPartial() override;
};

// `OnOkPartial` dereferences both optional fields without a check, so they must be set. The
// command's constructor does this.
class AllianceMemberStateInput : public Object {
    VANTREL_OBJECT(AllianceMemberStateInput)
    std::optional<int64_t> UserId;
    std::optional<AllianceMemberStateId> StateId;
    String StateComment;
};

/// Sets a member's status, for example that the member prepares an attack. All members see it.
class ChangeAllianceMemberStateCmd : public AllianceCmd<ChangeAllianceMemberStateCmd, AllianceMemberStateInput, Void> {
public:
    ChangeAllianceMemberStateCmd(int64_t userId, AllianceMemberStateId stateId, const String& comment);

protected:
    // Puts a new state object in place of the old one, so nothing of the previous status remains.
    void OnOkPartial() override;
};

class AllianceStatsRanksInput : public Object {
    VANTREL_OBJECT(AllianceStatsRanksInput)
    List<int32_t> RankIds;
};

class ChangeAllianceRankIdsAllowedToSeeTroopStatsCmd
    : public AllianceCmd<ChangeAllianceRankIdsAllowedToSeeTroopStatsCmd, AllianceStatsRanksInput, Void> {
public:
    explicit ChangeAllianceRankIdsAllowedToSeeTroopStatsCmd(const List<int32_t>& rankIds);

protected:
    void OnOkPartial() override;
};

class AllianceSetPermissionsByUserIdInput : public Object {
    VANTREL_OBJECT(AllianceSetPermissionsByUserIdInput)
    Dictionary<int32_t, int32_t> PermissionByRank;
    Dictionary<int64_t, int32_t> PermissionByUserId;
};

// The constructor that takes a single member inverts flags with XOR in a copy of the current
// permissions. For example, a member with 5 (flags 1 and 4) who is given 6 (flags 2 and 4) ends up
// with 3 (flags 1 and 2). The client's own data changes only in `OnOkPartial`.
class AllianceSetPermissionsByUserIdCmd
    : public AllianceCmd<AllianceSetPermissionsByUserIdCmd, AllianceSetPermissionsByUserIdInput, Void> {
public:
    // Pass the entries of all members, not just the changed ones, because the dictionary replaces
    // the stored one.
    explicit AllianceSetPermissionsByUserIdCmd(const Dictionary<int64_t, int32_t>& permissionByUserId);
    /// Gives permissions to a member, or removes them if the member already has them.
    AllianceSetPermissionsByUserIdCmd(int64_t userId, AlliancePermissionType permissions);

protected:
    void OnOkPartial() override;
};

class VisitAllianceMembersOutput : public Object {
    VANTREL_OBJECT(VisitAllianceMembersOutput)
    int64_t Id = 0;
    // The type is qualified because the field has the same name and hides it inside the class.
    Ref<vantrel::MapPos> MapPos;
};

/// Loads where on the map the members of an alliance have their bases.
class VisitAllianceMembersCmd
    : public GameCmd<VisitAllianceMembersCmd, int64_t, List<Ref<VisitAllianceMembersOutput>>> {
public:
    // Takes the whole note instead of an id, because the request also needs the alliance's
    // `SegmentId`. The note is dereferenced at once, so it can't be null.
    explicit VisitAllianceMembersCmd(const Ref<const AllianceNote>& alliance);
};

}
