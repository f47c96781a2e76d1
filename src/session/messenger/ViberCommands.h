#pragma once

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "services/side/TrackerCmd.h"
#include "session/login/AuthCmd.h"
#include "session/login/BaseAuthExtCmd.h"
#include "session/messenger/ViberCmd.h"

namespace vantrel {

// Commands to Viber itself. They need the player's access token.

class ViberTokenInput : public Object {
    VANTREL_OBJECT(ViberTokenInput)
    String Token;
};

class ViberContactData : public Object {
    VANTREL_OBJECT(ViberContactData)
    String Name;
    String PhotoId;
    /// True if this contact uses the game.
    bool Has = false;
};
class ViberContacts : public ViberDto {
    VANTREL_OBJECT(ViberContacts)
    Dictionary<String, Ref<ViberContactData>> Contacts;
};
class GetViberContactsCmd : public ViberCmd<GetViberContactsCmd, ViberTokenInput, ViberContacts> {
public:
    explicit GetViberContactsCmd(const String& token);
};

class ViberProfile : public ViberDto {
    VANTREL_OBJECT(ViberProfile)
    String Photo;
    String Name;
    String Id;
};
class GetViberProfileCmd : public ViberCmd<GetViberProfileCmd, ViberTokenInput, ViberProfile> {
public:
    explicit GetViberProfileCmd(const String& token);
};

class ViberOnActiveUserInput : public Object {
    VANTREL_OBJECT(ViberOnActiveUserInput)
    String Token;
    String UserId;
    int32_t AppId = 0;
};
/// Reports to Viber that the player is using the game. Throws if the game's id for Viber isn't a number.
class ViberOnActiveUserCmd : public ViberCmd<ViberOnActiveUserCmd, ViberOnActiveUserInput, ViberDto> {
public:
    ViberOnActiveUserCmd();
};

// Commands to other services about Viber.

class CheckViberOutput : public Object {
    VANTREL_OBJECT(CheckViberOutput)
    bool IsViberUser = false;
    bool State = false;
};
/// Asks the publisher's tracking service whether the owner of this device uses Viber. The service recognises the device
/// by its advertising id.
class CheckViberCmd : public TrackerCmd<CheckViberCmd, CheckViberOutput> {
public:
    CheckViberCmd();
};

class ViberInvitation : public Object {
    VANTREL_OBJECT(ViberInvitation)
    int64_t InviterUserId = 0;
    String InviterViberId;
    int32_t ClusterId = 0;
    int64_t SentTime = 0;
};
class GetViberInvitationsInput : public Object {
    VANTREL_OBJECT(GetViberInvitationsInput)
    int32_t AppId = 0;
    String ViberId;
};
class GetViberInvitationsOutput : public Object {
    VANTREL_OBJECT(GetViberInvitationsOutput)
    List<Ref<ViberInvitation>> Invitations;
};
/// Loads the invitations that the player has received through Viber.
class GetViberInvitationsCmd
    : public AuthCmd<GetViberInvitationsCmd, GetViberInvitationsInput, GetViberInvitationsOutput> {
public:
    explicit GetViberInvitationsCmd(const String& viberId);
};

class AddViberInvitationInput : public Object {
    VANTREL_OBJECT(AddViberInvitationInput)
    String ViberUserIdToInvite;
};
class AddViberInvitationOutput : public Object {
    VANTREL_OBJECT(AddViberInvitationOutput)
    DateTime NextInvitationAvailableTime;
};
/// Invites a contact from the player's address book.
class AddViberInvitationCmd
    : public BaseAuthExtCmd<AddViberInvitationCmd, AddViberInvitationInput, AddViberInvitationOutput> {
public:
    explicit AddViberInvitationCmd(const String& viberId);

protected:
    void OnOk() override;
    void OnError(const Ref<vantrel::FaultDto>& fault) override;
};

/// Returned if the player's Viber account is already linked to another game account. Describes that game account.
class ConnectViberAccountError : public Object {
    VANTREL_OBJECT(ConnectViberAccountError)
    int64_t UserId = 0;
    bool BoundToGlobalId = false;
    bool BoundToFacebookId = false;
    int32_t Code = 0;
};
class ViberAccountReconnectDto : public Object {
    VANTREL_OBJECT(ViberAccountReconnectDto)
    int64_t KnownUserId = 0;
};
class ConnectToViberInput : public Object {
    VANTREL_OBJECT(ConnectToViberInput)
    bool AllowShowProfile = false;
    Ref<ViberAccountReconnectDto> ReconnectData;
};
class ConnectToViberOutput : public Object {
    VANTREL_OBJECT(ConnectToViberOutput)
    std::optional<int64_t> InviterSocialId;
    Ref<ConnectViberAccountError> Error;
};
/// Links the player's game account to the player's Viber account. A Viber account can only be linked to one game
/// account. To take the link away from another game account, pass the id of that account as `knownSocialId`. Otherwise
/// pass null.
class ConnectToViberCmd : public BaseAuthExtCmd<ConnectToViberCmd, ConnectToViberInput, ConnectToViberOutput> {
public:
    ConnectToViberCmd(const String& knownSocialId, bool allowShowProfile);

protected:
    void OnOk() override;
};

}
