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

/// What a request asks to be refreshed besides the player's state.
class RefreshRequestsDto : public Object {
    VANTREL_OBJECT(RefreshRequestsDto)
    bool RefreshKnownUserNotes = false;
};

/// What travels with every request about the player's state: what the client knows of it, and the player's small
/// actions since the last request, which have no request of their own. Each member has an owner, see `RequestField`.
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
    /// Changed ones; a type id of -1 removes one.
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
    /// Asks for the whole state.
    bool IsForceRefresh = false;
    List<int64_t> MarkedQuestsAsRead;
    bool DenyLowLevelUserSendMessage = false;
    std::optional<DateTime> KnownAllianceEffectsUpdateTime;
    List<int32_t> KnownServiceMessageIds;
    /// How often the whole state had been replaced when the actions were taken along. Not told.
    int64_t UserRefreshes = 0;
};

/// With the input of a command.
template <class T>
class RequestDtoOf : public RequestDto {
    VANTREL_OBJECT(RequestDtoOf)
    Held<T> Value{};
};
VANTREL_TEMPLATE_TYPE((class T), RequestDtoOf, (T), RequestDto, nullptr,
    FIELD(Value, "o"))

}
