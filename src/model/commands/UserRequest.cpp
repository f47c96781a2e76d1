#include "model/commands/UserRequest.h"

#include "core/AppModel.h"
#include "json/JsonMain.h"
#include "model/commands/RequestResponseManager.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

void UserRequest::OnSending() {
    // The envelope holds records of the state itself: they are written before anybody can change them.
    const auto user = AppModel::EditUserOrUseCurrent();
    auto& manager = AppModel::ServerRequestResponse();
    manager.UndoRequestDto(Dto);  // of an attempt that failed here
    Dto = NewDto();
    manager.InitRequestDto(*Dto);
    Json = JsonMain::ToJsonStr(Dto);
}

}
