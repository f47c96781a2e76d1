#include "model/commands/UserRequest.h"

#include "core/AppModel.h"
#include "json/JsonMain.h"
#include "model/commands/RequestResponseManager.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

/// Writes the request's data just before it is sent, so that it describes the current state.
void UserRequest::OnSending() {
    // Create the JSON text while the state is locked, because the data refers to objects of the state.
    const auto user = AppModel::EditUserOrUseCurrent();
    auto& manager = AppModel::ServerRequestResponse();
    manager.UndoRequestDto(Dto);  // if a previous attempt has failed, restore its data first
    Dto = NewDto();
    manager.InitRequestDto(*Dto);
    Json = JsonMain::ToJsonStr(Dto);
}

}
