#include "model/messages/UserGetNotesCmd.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/map/UserNoteManager.h"

namespace vantrel {

VANTREL_TYPE(UserGetNotesInput, Object,
    FIELD(UserIds, "u"),
    FIELD(UserSocialIds, "s"))
VANTREL_TYPE(UserGetNotesOutput, Object,
    FIELD(Notes, "z"))

UserGetNotesOutput::UserGetNotesOutput() noexcept = default;
UserGetNotesOutput::~UserGetNotesOutput() = default;

/// Creates the request for the public data of players. `userSocialIds` are ids of accounts in a social network. If
/// `updateNotes` is true, the data is also stored in the cache.
UserGetNotesCmd::UserGetNotesCmd(const List<int64_t>& userIds, const List<String>& userSocialIds, bool updateNotes)
    : GameCmd("GetUserNotes", MakeInput<UserGetNotesInput>([&](auto& input) {
                  input.UserIds = userIds;
                  input.UserSocialIds = userSocialIds;
              })),
      _updateNotes(updateNotes) {}
UserGetNotesCmd::UserGetNotesCmd(const List<int64_t>& userIds, bool updateNotes)
    : UserGetNotesCmd(userIds, nullptr, updateNotes) {}
UserGetNotesCmd::UserGetNotesCmd(const List<String>& userSocialIds, bool updateNotes)
    : UserGetNotesCmd(nullptr, userSocialIds, updateNotes) {}

/// Returns true if the caller has asked for no players. Then the command sends no request and succeeds with an empty
/// list.
bool UserGetNotesCmd::OnStarting() {
    const auto& input = *Request()->Dto;
    if (!input.UserIds.IsNullOrEmpty() || !input.UserSocialIds.IsNullOrEmpty()) return false;
    Response()->Dto = New<UserGetNotesOutput>();
    Response()->Dto->Notes = List<Ref<UserNote>>::New();
    return true;
}

List<Ref<UserNote>> UserGetNotesCmd::Notes() const {
    const auto output = Response()->Output();
    return output ? output->Notes : nullptr;
}

void UserGetNotesCmd::OnOk(const Ref<UserGetNotesOutput>& output) {
    if (_updateNotes && output) AppModel::UserNotes().Update(output->Notes);
}

}
