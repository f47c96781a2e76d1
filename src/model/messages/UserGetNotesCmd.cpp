#include "model/messages/UserGetNotesCmd.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/map/UserNoteManager.h"

namespace vantrel {

VANTREL_TYPE(UserGetNotesInput, Object, "Assets.Core.Model.Gameplay.Map.UserGetNotesCmd.Input",
    FIELD(UserIds, "u"),
    FIELD(UserSocialIds, "s"))
VANTREL_TYPE(UserGetNotesOutput, Object, "Assets.Core.Model.Gameplay.Map.UserGetNotesCmd.Output",
    FIELD(Notes, "z"))

UserGetNotesOutput::UserGetNotesOutput() noexcept = default;
UserGetNotesOutput::~UserGetNotesOutput() = default;

UserGetNotesCmd::UserGetNotesCmd(const List<String>& userSocialIds, bool updateNotes)
    : GameCmd("GetUserNotes", [&] {
          const auto input = New<UserGetNotesInput>();
          input->UserSocialIds = userSocialIds;
          return input;
      }()),
      _updateNotes(updateNotes) {}

List<Ref<UserNote>> UserGetNotesCmd::Notes() const {
    const auto output = Response()->Output();
    return output ? output->Notes : nullptr;
}

void UserGetNotesCmd::OnOk(const Ref<UserGetNotesOutput>& output) {
    if (_updateNotes && output) AppModel::UserNotes().Update(output->Notes);
}

}
