#pragma once

#include <optional>

#include "base/DateTime.h"
#include "base/List.h"
#include "base/Register.h"

namespace vantrel {

class ClickedBuildingInfo;
class FavoriteLocation;
class FavoriteUser;
class OpenedBoxInfo;
class ReadAchievementDto;
class UserChatSettings;
class UserGameSettings;

/// Says which data the server should send in addition to the player's state.
class RefreshRequestsDto : public Object {
    VANTREL_OBJECT(RefreshRequestsDto)
    bool RefreshKnownUserNotes = false;
};

/// The data that each request about the player's state contains. It says which version of the state the client has, and
/// which small actions the player has done since the last request, such as reading a message. `RequestField.h` explains
/// how the members are filled.
class RequestDto : public Object {
    VANTREL_OBJECT(RequestDto)
    int64_t KnownUserRevision = 0;
    DateTime KnownServerTime;
    List<int32_t> KnownQuestIds;
    std::optional<int64_t> LastKnownMessageId;
    Ref<RefreshRequestsDto> RefreshRequests;
    List<int64_t> MessagesRemoveIds;
    List<int64_t> MessagesMarkAsReadIds;
    List<int32_t> GlobalMessagesMarkAsReadIds;
    List<Ref<ReadAchievementDto>> ReadAchievementDtos;
    /// Changes of the player's favourites since the last request. An entry with the type `Removed` was deleted from the
    /// favourites. All others were added or changed.
    List<Ref<FavoriteUser>> FavoriteUsers;
    List<Ref<FavoriteLocation>> FavoriteLocations;
    Ref<UserGameSettings> UpdatedSettings;
    Ref<UserChatSettings> UpdatedChatSettings;
    std::optional<int64_t> LastVipChatMessageId;
    std::optional<DateTime> CurrentUserSessionStartTime;
    std::optional<int64_t> CurrentUserSessionInGameTimeMs;
    List<Ref<ClickedBuildingInfo>> ClickedResourceBuildingIds;
    List<Ref<OpenedBoxInfo>> OpenedBoxes;
    std::optional<int32_t> DragonHitsMade;
    /// True to request the complete state.
    bool IsForceRefresh = false;
    List<int64_t> MarkedQuestsAsRead;
    bool DenyLowLevelUserSendMessage = false;
    std::optional<DateTime> KnownAllianceEffectsUpdateTime;
    List<int32_t> KnownServiceMessageIds;
    /// How often responses had replaced the player's complete state before this request was sent. If the client's
    /// current number is higher, a response has replaced the state since then. This member isn't sent to the server.
    int64_t UserRefreshes = 0;
};

/// The data of a request that belongs to a command. `Value` is the command's input, for example a gift code.
template <class T>
class RequestDtoOf : public RequestDto {
    VANTREL_OBJECT(RequestDtoOf)
    Held<T> Value{};
};
VANTREL_TEMPLATE_TYPE((class T), RequestDtoOf, (T), RequestDto,
    FIELD(Value, "o"))

}
