#include "model/commands/UserResponse.h"

#include <algorithm>

#include "core/AppModel.h"
#include "model/commands/RequestResponseManager.h"
#include "model/commands/UserRequest.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

void UserResponse::OnJsonOk() {
    IsAccepted = true;
    ParseJson(DtoType(), &Dto);
    if (Dto) TakeValue();
    // The server may have stored this response some time ago. The game's clock mustn't go back to that time.
    if (Dto && IsRepeated) Dto->ServerTime = std::max(Dto->ServerTime, AppModel::ServerTime().UtcNow());
    FullUserRefresh = AppModel::ServerRequestResponse().ProcessResponseDto(Dto, /*updateUser=*/true);
}

void UserResponse::OnJsonError(const Ref<GameRequest>& request) {
    if (!IsAccepted) AppModel::ServerRequestResponse().UndoRequestDto(static_cast<UserRequest&>(*request).Dto);
}

}
