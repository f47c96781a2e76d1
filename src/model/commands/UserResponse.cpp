#include "model/commands/UserResponse.h"

#include "core/AppModel.h"
#include "model/commands/RequestResponseManager.h"
#include "model/commands/UserRequest.h"

namespace vantrel {

void UserResponse::OnJsonOk() {
    IsAccepted = true;
    ParseJson(DtoType(), &Dto);
    if (Dto) TakeValue();
    FullUserRefresh = AppModel::ServerRequestResponse().ProcessResponseDto(Dto, true);
}

void UserResponse::OnJsonError(const Ref<GameRequest>& request) {
    if (!IsAccepted) AppModel::ServerRequestResponse().UndoRequestDto(static_cast<UserRequest&>(*request).Dto);
}

}
