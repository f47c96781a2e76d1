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
    std::optional<int32_t> DurationIndex;  // of those that the type has
    std::optional<int32_t> DurationMinutes;
    std::optional<int64_t> UpgradableObjectId;  // the type's of technologies and abilities
    Ref<Resources> ResourcesRequested;
    std::optional<int64_t> AttackEntityId;  // a player, or a location with its sign inverted
    std::optional<int64_t> UnitId;
    std::optional<int64_t> OwnerUserId;
    std::optional<int64_t> TargetUserId;
};

/// Asks the alliance for help.
class BaseAddRequestAllianceHelpCmd
    : public UserEditCmd<BaseAddRequestAllianceHelpCmd, AddAllianceHelpRequestInput, Void> {
protected:
    using Input = Ref<AddAllianceHelpRequestInput>;

    explicit BaseAddRequestAllianceHelpCmd(const Input& input) : UserEditCmd("AllianceHelp.AddRequest", input) {}

    void Validate(const UserReadGuard& user, const Input& input) override;
    void PreEdit(UserEditGuard& user, const Input& input) override;
    void Edit(UserEditGuard& user, const Input& input) override;
    void EditOnFullUserRefresh(UserEditGuard& user, const Input& input) override { Edit(user, input); }

    /// Adds to the request what it asks for.
    virtual void BuildRequest(const UserReadGuard& user, const AddAllianceHelpRequestInput& input,
                              UserAllianceHelpRequest& request) = 0;
};

/// For something that members do when they have the time; until then the request stays open.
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

/// To speed up what is being built, researched or destroyed. Once for each level.
class AddSceneObjectRequestAllianceHelpCmd : public BaseAddRequestAllianceHelpCmd {
public:
    /// An object's `Key`.
    AddSceneObjectRequestAllianceHelpCmd(int64_t objectId, bool important, const String& description,
                                         AllianceHelpRequestTypeId typeId);

protected:
    void Validate(const UserReadGuard& user, const Input& input) override;
    void PreEdit(UserEditGuard& user, const Input& input) override;
    void BuildRequest(const UserReadGuard& user, const AddAllianceHelpRequestInput& input,
                      UserAllianceHelpRequest& request) override;

private:
    UpgradableObjectKindId _kindId{};
    int32_t _typeId = 0;  // of the object
    Ref<ConstructionObjInfo> _work;
};

class AddDragonAbilityAllianceHelpRequestCmd : public AddSceneObjectRequestAllianceHelpCmd {
public:
    AddDragonAbilityAllianceHelpRequestCmd(int32_t abilityTypeId, bool important, const String& description);
};

/// The player has seen that a request of his is completed.
class CloseRequestAllianceHelpCmd : public UserEditCmd<CloseRequestAllianceHelpCmd, int64_t, Void> {
public:
    explicit CloseRequestAllianceHelpCmd(int64_t requestId) : UserEditCmd("AllianceHelp.CloseRequest", requestId) {}

protected:
    void Validate(const UserReadGuard& user, const int64_t& requestId) override;
    void PreEdit(UserEditGuard& user, const int64_t& requestId) override;
    void Edit(UserEditGuard& user, const int64_t& requestId) override;
    void EditOnFullUserRefresh(UserEditGuard& user, const int64_t& requestId) override { Edit(user, requestId); }

private:
    Ref<UserAllianceHelpRequest> _request;
};

class RemoveRequestAllianceHelpInput : public Object {
    VANTREL_OBJECT(RemoveRequestAllianceHelpInput)
    int64_t RequestId = 0;
};

/// Nobody can answer it any more. The server decides who may remove those of others.
class RemoveRequestAllianceHelpCmd
    : public AllianceCmd<RemoveRequestAllianceHelpCmd, RemoveRequestAllianceHelpInput, Void> {
public:
    explicit RemoveRequestAllianceHelpCmd(int64_t requestId);

protected:
    void OnOkFull() override;
    void OnOkPartial() override;

private:
    const Ref<UserAllianceHelpRequest> _own;  // null for another member's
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

/// Answers as many open requests of these types as the player still may today.
class RespondAllAllianceHelpCmd : public UserEditCmd<RespondAllAllianceHelpCmd, RespondAllAllianceHelpInput, Void> {
public:
    explicit RespondAllAllianceHelpCmd(const List<AllianceHelpRequestTypeId>& typeIds);

protected:
    void Validate(const UserReadGuard& user, const Ref<RespondAllAllianceHelpInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<RespondAllAllianceHelpInput>& input) override;
    void EditOnFullUserRefresh(UserEditGuard& user, const Ref<RespondAllAllianceHelpInput>& input) override {
        Edit(user, input);
    }

private:
    int32_t _responsesAvailable = 0;
};

}
