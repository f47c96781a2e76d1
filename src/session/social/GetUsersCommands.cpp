#include "session/social/GetUsersCommands.h"

#include "base/Register.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "core/settings/BuildSettings.h"
#include "model/alliance/AllianceGetNotesCmd.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/map/UserNote.h"
#include "model/messages/UserGetNotesCmd.h"
#include "services/settings/DeviceData.h"
#include "services/settings/SettingsManager.h"
#include "session/login/AuthCmd.h"
#include "session/messenger/ViberCommands.h"
#include "session/messenger/ViberManager.h"
#include "session/social/FacebookManager.h"
#include "session/social/SocialManager.h"

namespace vantrel {

void BaseGetUsersCmd::LoadNotes(const List<String>& userSocialIds) {
    if (!AppModel::IsActive() || userSocialIds.IsNullOrEmpty()) return OnLoaded();
    Await(New<UserGetNotesCmd>(userSocialIds, /*updateNotes=*/true), [this](const Ref<UserGetNotesCmd>& cmd) {
        // GetUnknown() adds the alliances whose notes the client doesn't have. The set stays null if there are none.
        HashSet<int64_t> unknownAlliances;
        if (const auto notes = cmd->Notes()) {
            const auto members = notes.Where([](const auto& note) { return note->AllianceId.has_value(); });
            const auto allianceIds = members.Select([](const auto& note) { return *note->AllianceId; });
            AppModel::AllianceNotes().GetUnknown(unknownAlliances, allianceIds);
        }
        if (!unknownAlliances) return OnLoaded();
        Await(New<AllianceGetNotesCmd>(unknownAlliances.ToList()), [this](const auto&) { OnLoaded(); });
    });
}

void BaseGetUsersCmd::OnLoaded() {
    StoreAccounts();
    End(/*isOk=*/true);
}

namespace {

class FacebookIdsInput : public Object {
    VANTREL_OBJECT(FacebookIdsInput)
    int32_t AppId = BuildSettingsConfig::ApplicationId();
    List<int64_t> FacebookIds;
    Ref<vantrel::DeviceData> DeviceData = AppModel::Settings().Device();
};
VANTREL_TYPE(FacebookIdsInput, Object,
    FIELD(AppId, "a"),
    FIELD(FacebookIds, "f"),
    FIELD(DeviceData, "d"))

class FacebookIdsOutput : public Object {
    VANTREL_OBJECT(FacebookIdsOutput)
    Dictionary<int64_t, List<Ref<ClusterUserId>>> FacebookIdToSocialId;
};
VANTREL_TYPE(FacebookIdsOutput, Object,
    FIELD(FacebookIdToSocialId, "f"))

class FacebookIdsCmd : public AuthCmd<FacebookIdsCmd, FacebookIdsInput, FacebookIdsOutput> {
public:
    explicit FacebookIdsCmd(const Ref<FacebookIdsInput>& input)
        : AuthCmd("GetClustersSocialIdsForFacebookIds", input) {}
};

class ViberIdsInput : public Object {
    VANTREL_OBJECT(ViberIdsInput)
    int32_t AppId = BuildSettingsConfig::ApplicationId();
    List<String> ViberIds;
};
VANTREL_TYPE(ViberIdsInput, Object,
    FIELD(AppId, "a"),
    FIELD(ViberIds, "v"))

class ViberIdsOutput : public Object {
    VANTREL_OBJECT(ViberIdsOutput)
    Dictionary<String, List<Ref<ClusterUserId>>> ViberIdToSocialIds;
};
VANTREL_TYPE(ViberIdsOutput, Object,
    FIELD(ViberIdToSocialIds, "v"))

class ViberIdsCmd : public AuthCmd<ViberIdsCmd, ViberIdsInput, ViberIdsOutput> {
public:
    explicit ViberIdsCmd(const Ref<ViberIdsInput>& input) : AuthCmd("GetClustersSocialIdsForViberIds", input) {}
};

}

GetFacebookUsersCmd::GetFacebookUsersCmd(const List<int64_t>& fbUsers)
    : CmdCallbacks("GetClustersSocialIdsForFacebookIds"), _fbUsers(fbUsers) {}

/// Asks the authentication service which accounts these friends have in the game. Then loads the public data of the
/// accounts in the player's current world.
void GetFacebookUsersCmd::Execute() {
    Begin();
    const auto input = New<FacebookIdsInput>();
    input->FacebookIds = _fbUsers;
    Await(New<FacebookIdsCmd>(input), [this](const Ref<FacebookIdsCmd>& cmd) {
        const auto output = cmd->Response()->Output();
        auto socialIds = List<String>::New();
        if (output && output->FacebookIdToSocialId) {
            _accounts = output->FacebookIdToSocialId;
            for (const auto& [id, accounts] : _accounts) {
                if (!accounts) continue;  // this friend doesn't play
                // This note isn't stored. It is only needed to find the friend's account in the current world.
                const auto note = New<FacebookNote>();
                note->SetAccounts(accounts);
                if (const auto socialId = note->SocialId(); !socialId.IsNull()) socialIds.Add(socialId);
            }
        }
        LoadNotes(socialIds);
    });
}

void GetFacebookUsersCmd::StoreAccounts() {
    if (_accounts) AppModel::Social().Facebook->Notes->Update(_accounts);
}

GetViberUsersCmd::GetViberUsersCmd() : CmdCallbacks("GetViberUsers") {}

/// Creates a note for each contact from Viber's address book.
static List<Ref<ViberNote>> NotesOf(const Dictionary<String, Ref<ViberContactData>>& contacts) {
    auto notes = List<Ref<ViberNote>>::New();
    if (!contacts) return notes;
    for (const auto& [id, contact] : contacts) {
        auto note = New<ViberNote>();
        note->Id = id;
        note->Name = contact->Name;
        note->PhotoId = contact->PhotoId;
        note->Has = contact->Has;  // true if the contact uses the game
        notes.Add(note);
    }
    return notes;
}

/// Loads the player's address book from Viber. Then loads the accounts of those contacts who play the game.
void GetViberUsersCmd::Execute() {
    Begin();
    New<GetViberContactsCmd>(AppModel::Social().Viber->AccessToken())
        ->IfOk([held = Ref(this)](const Ref<GetViberContactsCmd>& cmd) {
            // A damaged address book causes an exception. RunStep() catches it and ends this command with an error.
            held->RunStep([&] {
                held->_notes = NotesOf(cmd->Response()->Output()->Contacts);
                held->FindAccounts();
            });
        })
        ->IfError([held = Ref(this)](const Ref<GetViberContactsCmd>& cmd) {
            auto fault = New<vantrel::FaultDto>();
            fault->Message = Format("Viber Error: {0}", cmd->Response()->ErrorCode);
            held->Fail(fault);
        })
        ->Execute();
}

/// Asks the authentication service which accounts the contacts have in the game. Then loads the public data of the
/// accounts in the player's current world.
void GetViberUsersCmd::FindAccounts() {
    const auto input = New<ViberIdsInput>();
    input->ViberIds = _notes.Where(&ViberNote::Has).Select(&ViberNote::Id);
    if (input->ViberIds.IsNullOrEmpty()) return LoadNotes(nullptr);
    Await(New<ViberIdsCmd>(input), [this](const Ref<ViberIdsCmd>& cmd) {
        const auto output = cmd->Response()->Output();
        if (!output || !output->ViberIdToSocialIds) return LoadNotes(nullptr);
        for (const auto& note : _notes)
            if (const auto accounts = output->ViberIdToSocialIds.GetValueOrDefault(note->Id))
                note->SetAccounts(accounts);
        LoadNotes(_notes.Select(&ViberNote::SocialId).Where([](const auto& id) { return !id.IsNull(); }));
    });
}

void GetViberUsersCmd::StoreAccounts() {
    const auto& viber = *AppModel::Social().Viber;
    viber.Notes->Update(_notes);
    viber.Notes->UpdateInvitationData(viber.InvitationsData);
}

}
