#include "model/commands/UserRequest.h"

#include "core/AppModel.h"
#include "json/JsonMain.h"
#include "model/commands/RequestResponseManager.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

/// Fills the request and converts it to JSON. This happens just before the request is sent, so that it contains the
/// player's latest small actions, such as reading a message.
void UserRequest::OnSending() {
    // Create the JSON text while the state is locked, because the data refers to objects of the state.
    const auto user = AppModel::EditUser();
    auto& manager = AppModel::ServerRequestResponse();
    // If this request is sent again after a failure, `Dto` still contains the player's actions from the first attempt.
    // UndoRequestDto() returns them to the player's state. InitRequestDto() then moves them to the new data, together
    // with newer actions.
    manager.UndoRequestDto(Dto);
    Dto = NewDto();
    manager.InitRequestDto(*Dto);
    Json = JsonMain::ToJsonStr(Dto);
}

}
