#include "net/user/UserResponse.h"

#include "core/AppModel.h"
#include "net/user/RequestResponseManager.h"
#include "net/user/UserRequest.h"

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
