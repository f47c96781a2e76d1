#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "model/commands/UserEditCmd.h"
#include "model/economy/Payment.h"
#include "services/game/GameCmd.h"

/// \file
/// Commands to join and leave an alliance. After the player has joined, the alliance is loaded automatically.

namespace vantrel {

class AllianceMember;
class AllianceNote;
class UserAllianceRequest;

class CreateAllianceInput : public Object {
    VANTREL_OBJECT(CreateAllianceInput)
    String Name;
    String ShortName;
    String Flag;
};

class CreateAllianceOutput : public Object {
    VANTREL_OBJECT(CreateAllianceOutput)
    int64_t AllianceId = 0;
    Ref<vantrel::AllianceNote> AllianceNote;
};

/// Creates an alliance. The player pays after the server has accepted the alliance's name and abbreviation.
class CreateAllianceCmd : public UserEditCmd<CreateAllianceCmd, CreateAllianceInput, CreateAllianceOutput> {
public:
    CreateAllianceCmd(const String& name, const String& shortName, const String& flag);

protected:
    void Validate(const UserReadGuard& user, const Ref<CreateAllianceInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<CreateAllianceInput>& input,
              const Ref<CreateAllianceOutput>& output) override;
    void Finish(UserEditGuard& user, const Ref<CreateAllianceInput>& input,
                const Ref<CreateAllianceOutput>& output) override;

private:
    Payment _payment;
};

class AddAllianceRequestInput : public Object {
    VANTREL_OBJECT(AddAllianceRequestInput)
    int64_t AllianceId = 0;
};

class AddAllianceRequestOutput : public Object {
    VANTREL_OBJECT(AddAllianceRequestOutput)
    Ref<UserAllianceRequest> AllianceRequest;
    Ref<vantrel::AllianceMember> AllianceMember;  // set if the player has become a member at once
};

/// Asks to join an alliance. The request is added to the player's list before the server has answered, so that the
/// player can't send it twice.
class AddAllianceRequestCmd : public GameCmd<AddAllianceRequestCmd, AddAllianceRequestInput, AddAllianceRequestOutput> {
public:
    explicit AddAllianceRequestCmd(int64_t allianceId);

protected:
    bool OnStarting() override;
    void OnOk(const Ref<AddAllianceRequestOutput>& output) override;
    void OnError(const Ref<FaultDto>& faultDto) override;

private:
    const int64_t _allianceId;
    bool _isRequestAdded = false;  // to the player's list
};

class AcceptAllianceInvitationCmd : public UserEditCmd<AcceptAllianceInvitationCmd, int64_t, Void> {
public:
    explicit AcceptAllianceInvitationCmd(int64_t allianceId);

protected:
    void Validate(const UserReadGuard& user, const int64_t& allianceId) override;
    void Finish(UserEditGuard& user, const int64_t& allianceId) override;
};

class DeclineAllianceInvitationCmd : public UserEditCmd<DeclineAllianceInvitationCmd, int64_t, Void> {
public:
    explicit DeclineAllianceInvitationCmd(int64_t allianceId);

protected:
    void PreEdit(UserEditGuard& user, const int64_t& allianceId) override;
};

class LeaveAllianceOutput : public Object {
    VANTREL_OBJECT(LeaveAllianceOutput)
    std::optional<DateTime> DeletionTime;
};

/// Leaves the alliance. If the leader leaves, the alliance is deleted after a while.
class LeaveAllianceCmd : public GameCmd<LeaveAllianceCmd, int64_t, LeaveAllianceOutput> {
public:
    explicit LeaveAllianceCmd(int64_t allianceId);

protected:
    void OnOk(const Ref<LeaveAllianceOutput>& output) override;
};

/// Stops the deletion of the alliance. Only the leader can do this.
class CancelDeleteAllianceCmd : public GameCmd<CancelDeleteAllianceCmd, int64_t, Void> {
public:
    explicit CancelDeleteAllianceCmd(int64_t allianceId);

protected:
    void OnOk() override;
};

class AllianceJoinAcademyInput : public Object {
    VANTREL_OBJECT(AllianceJoinAcademyInput)
    int64_t AllianceId = 0;
};

class AllianceJoinAcademyCmd : public GameCmd<AllianceJoinAcademyCmd, AllianceJoinAcademyInput, Void> {
public:
    explicit AllianceJoinAcademyCmd(const Ref<const AllianceNote>& alliance);

protected:
    void OnOk() override;

private:
    const int64_t _allianceId;
};

class AllianceJoinRandomAcademyOutput : public Object {
    VANTREL_OBJECT(AllianceJoinRandomAcademyOutput)
    std::optional<int64_t> AllianceId;
};

class AllianceJoinRandomAcademyCmd
    : public UserEditCmd<AllianceJoinRandomAcademyCmd, Void, AllianceJoinRandomAcademyOutput> {
public:
    AllianceJoinRandomAcademyCmd();

protected:
    void Edit(UserEditGuard& user, const Ref<AllianceJoinRandomAcademyOutput>& output) override;
};

class AllianceRespondJoinAcademyInput : public Object {
    VANTREL_OBJECT(AllianceRespondJoinAcademyInput)
    bool Cancelled = false;
};

/// Stores the player's answer to the question whether to join an academy, which is an alliance that accepts beginners.
/// The question isn't shown again for a while.
class AllianceRespondJoinAcademyCmd
    : public GameCmd<AllianceRespondJoinAcademyCmd, AllianceRespondJoinAcademyInput, Void> {
public:
    explicit AllianceRespondJoinAcademyCmd(bool cancelled);

protected:
    void OnOk() override;
};

}
