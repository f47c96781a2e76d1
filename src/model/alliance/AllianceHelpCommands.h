#pragma once

#include <cstdint>
#include <optional>

#include "base/List.h"
#include "model/commands/AllianceCmd.h"
#include "model/commands/UserEditCmd.h"

namespace vantrel {

class AllianceHelpRequestType;
class ConstructionObjInfo;
class Resources;
class UserAllianceHelpRequest;
enum class AllianceHelpRequestTypeId : int32_t;
enum class UpgradableObjectKindId : int32_t;

class AddAllianceHelpRequestInput : public Object {
    VANTREL_OBJECT(AddAllianceHelpRequestInput)
    AllianceHelpRequestTypeId TypeId{};
    bool Important = false;
    String Description;
    std::optional<int32_t> DurationIndex;  // index in the list of durations that the request type allows
    std::optional<int32_t> DurationMinutes;
    std::optional<int64_t> UpgradableObjectId;  // the type id for technologies and abilities
    Ref<Resources> ResourcesRequested;
    std::optional<int64_t> AttackEntityId;  // the player to attack, or the negative id of a tower or city
    std::optional<int64_t> UnitId;
    std::optional<int64_t> OwnerUserId;
    std::optional<int64_t> TargetUserId;
};

/// Asks the members of the alliance for help.
class BaseAddRequestAllianceHelpCmd
    : public UserEditCmd<BaseAddRequestAllianceHelpCmd, AddAllianceHelpRequestInput, Void> {
protected:
    using Input = Ref<AddAllianceHelpRequestInput>;

    explicit BaseAddRequestAllianceHelpCmd(const Input& input) : UserEditCmd("AllianceHelp.AddRequest", input) {}

    void Validate(const UserReadGuard& user, const Input& input) override;
    void PreEdit(UserEditGuard& user, const Input& input) override;
    void Finish(UserEditGuard& user, const Input& input) override;

    /// Adds the data that is specific to this type of request.
    virtual void BuildRequest(const UserReadGuard& user, const AddAllianceHelpRequestInput& input,
                              UserAllianceHelpRequest& request) = 0;
};

/// Asks for help for a limited time, for example for an attack. The player chooses how long the request stays open.
class TimedAllianceHelpRequestCmd : public BaseAddRequestAllianceHelpCmd {
protected:
    using BaseAddRequestAllianceHelpCmd::BaseAddRequestAllianceHelpCmd;

    void Validate(const UserReadGuard& user, const Input& input) override;
    void BuildRequest(const UserReadGuard& user, const AddAllianceHelpRequestInput& input,
                      UserAllianceHelpRequest& request) override;
};

class AddReinforcementAllianceHelpRequestCmd : public TimedAllianceHelpRequestCmd {
public:
    AddReinforcementAllianceHelpRequestCmd(int32_t durationIndex, bool important, const String& description);
};

class AddAttackRequestAllianceHelpCmd : public TimedAllianceHelpRequestCmd {
public:
    AddAttackRequestAllianceHelpCmd(AllianceHelpRequestTypeId typeId, int64_t attackEntityId, int32_t durationIndex,
                                    bool important, const String& description);

protected:
    void Validate(const UserReadGuard& user, const Input& input) override;
    void PreEdit(UserEditGuard& user, const Input& input) override;
    void BuildRequest(const UserReadGuard& user, const AddAllianceHelpRequestInput& input,
                      UserAllianceHelpRequest& request) override;
};

class AddResourcesRequestAllianceHelpCmd : public TimedAllianceHelpRequestCmd {
public:
    AddResourcesRequestAllianceHelpCmd(const Ref<Resources>& resources, int32_t durationIndex, bool important,
                                       const String& description);

protected:
    void Validate(const UserReadGuard& user, const Input& input) override;
    void BuildRequest(const UserReadGuard& user, const AddAllianceHelpRequestInput& input,
                      UserAllianceHelpRequest& request) override;
};

/// Asks the other members to speed up the work on an object, for example the construction of a building, the research
/// of a technology or the destruction of an item. The player can ask once for each level of an object.
class AddSceneObjectRequestAllianceHelpCmd : public BaseAddRequestAllianceHelpCmd {
public:
    /// `objectId` is the object's id. For a technology or an ability of the dragon, it is the type id, because the
    /// player has only one of each type.
    AddSceneObjectRequestAllianceHelpCmd(int64_t objectId, bool important, const String& description,
                                         AllianceHelpRequestTypeId typeId);

protected:
    void Validate(const UserReadGuard& user, const Input& input) override;
    void PreEdit(UserEditGuard& user, const Input& input) override;
    void BuildRequest(const UserReadGuard& user, const AddAllianceHelpRequestInput& input,
                      UserAllianceHelpRequest& request) override;

private:
    /// Sets `_kindId`, `_typeId` and `_work`. Throws if the object doesn't exist, or if there is no work in progress on
    /// it.
    void FindWork(const UserReadGuard& user, const AddAllianceHelpRequestInput& input);

    UpgradableObjectKindId _kindId{};
    int32_t _typeId = 0;  // type id of the object
    Ref<ConstructionObjInfo> _work;
};

class AddDragonAbilityAllianceHelpRequestCmd : public AddSceneObjectRequestAllianceHelpCmd {
public:
    AddDragonAbilityAllianceHelpRequestCmd(int32_t abilityTypeId, bool important, const String& description);
};

/// Closes a completed request after the player has seen the result.
class CloseRequestAllianceHelpCmd : public UserEditCmd<CloseRequestAllianceHelpCmd, int64_t, Void> {
public:
    explicit CloseRequestAllianceHelpCmd(int64_t requestId) : UserEditCmd("AllianceHelp.CloseRequest", requestId) {}

protected:
    void Validate(const UserReadGuard& user, const int64_t& requestId) override;
    void PreEdit(UserEditGuard& user, const int64_t& requestId) override;
    void Finish(UserEditGuard& user, const int64_t& requestId) override;

private:
    Ref<UserAllianceHelpRequest> _request;
};

class RemoveRequestAllianceHelpInput : public Object {
    VANTREL_OBJECT(RemoveRequestAllianceHelpInput)
    int64_t RequestId = 0;
};

/// Removes a request for help. The server checks if the player is allowed to remove the requests of other members.
class RemoveRequestAllianceHelpCmd
    : public AllianceCmd<RemoveRequestAllianceHelpCmd, RemoveRequestAllianceHelpInput, Void> {
public:
    explicit RemoveRequestAllianceHelpCmd(int64_t requestId);

protected:
    void OnOkFull() override;
    void OnOkPartial() override;

private:
    const Ref<UserAllianceHelpRequest> _ownRequest;  // null if the request belongs to another member
};

class RespondAllianceHelpInput : public Object {
    VANTREL_OBJECT(RespondAllianceHelpInput)
    int64_t TargetUserId = 0;
    int64_t RequestId = 0;
};

class RespondAllianceHelpCmd : public UserEditCmd<RespondAllianceHelpCmd, RespondAllianceHelpInput, Void> {
public:
    RespondAllianceHelpCmd(int64_t targetUserId, int64_t requestId);

protected:
    void Validate(const UserReadGuard& user, const Ref<RespondAllianceHelpInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<RespondAllianceHelpInput>& input) override;
};

class RespondAllAllianceHelpInput : public Object {
    VANTREL_OBJECT(RespondAllAllianceHelpInput)
    List<int32_t> RequestTypeIds;
};

/// Helps with all open requests of other members that have one of the given types. The player can help only a limited
/// number of times a day, so some requests may stay open.
class RespondAllAllianceHelpCmd : public UserEditCmd<RespondAllAllianceHelpCmd, RespondAllAllianceHelpInput, Void> {
public:
    explicit RespondAllAllianceHelpCmd(const List<AllianceHelpRequestTypeId>& typeIds);

protected:
    void Validate(const UserReadGuard& user, const Ref<RespondAllAllianceHelpInput>& input) override;
    void Finish(UserEditGuard& user, const Ref<RespondAllAllianceHelpInput>& input) override;

private:
    int32_t _responsesAvailable = 0;
};

}
