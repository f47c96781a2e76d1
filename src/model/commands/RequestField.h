#pragma once

#include <utility>

#include "model/commands/RequestDto.h"

/// \file
/// How members of the envelope `RequestDto` get their values. Each comes in by a line in the source file of whoever has
/// what it tells, outside of functions:
///
///     VANTREL_REQUEST_FIELD(MessagesMarkAsReadIds,
///         .Purge = [](UserEditGuard& user) { return user.Messages().PurgeReadMessages(); },
///         .Undo = [](UserEditGuard& user, const List<int64_t>& ids) { user.Messages().UndoPurgeReadMessages(ids); },
///         .Apply = [](UserEditGuard& user) { user.Messages().ApplyReadMessages(); })

/// These members, in the order in which a request is filled. All others are filled by `RequestResponseManager`.
#define VANTREL_REQUEST_FIELDS(X)     \
    X(MessagesMarkAsReadIds)          \
    X(MessagesRemoveIds)              \
    X(GlobalMessagesMarkAsReadIds)    \
    X(ReadAchievementDtos)            \
    X(ClickedResourceBuildingIds)     \
    X(KnownQuestIds)                  \
    X(LastKnownMessageId)             \
    X(DenyLowLevelUserSendMessage)    \
    X(FavoriteUsers)                  \
    X(FavoriteLocations)              \
    X(UpdatedSettings)                \
    X(UpdatedChatSettings)            \
    X(LastVipChatMessageId)           \
    X(DragonHitsMade)                 \
    X(OpenedBoxes)                    \
    X(MarkedQuestsAsRead)             \
    X(KnownAllianceEffectsUpdateTime) \
    X(KnownServiceMessageIds)

namespace vantrel {

class UserEditGuard;

enum class RequestFieldId : uint8_t {
#define X(Name) Name,
    VANTREL_REQUEST_FIELDS(X)
#undef X
        Count
};

template <class T>
struct RequestFieldSteps {
    /// The value for a request; absent when there is nothing to tell. Actions of the player are taken out of their
    /// store: from now on they are only in the request.
    T (*Purge)(UserEditGuard& user) = nullptr;
    /// The request has failed: takes them back, to be told with the next one.
    void (*Undo)(UserEditGuard& user, const T& value) = nullptr;
    /// The same after the server has replaced the state, which lacks the actions. By default `Undo` and then `Apply`,
    /// for actions that can be laid over a state twice.
    void (*UndoOnNewState)(UserEditGuard& user, const T& value) = nullptr;
    /// The state was replaced by the server's: lays the actions in the store over it.
    void (*Apply)(UserEditGuard& user) = nullptr;
};

/// A member as `RequestResponseManager` knows it.
struct RequestField {
    RequestFieldId Id;
    void (*Purge)(UserEditGuard& user, RequestDto& dto);
    void (*TakeBack)(UserEditGuard& user, RequestDto& dto, bool isNewState);
    void (*Apply)(UserEditGuard& user);
    /// Whether the request has taken any such actions along.
    bool (*HasActions)(const RequestDto& dto);

    template <auto Member, const auto& Steps>
    static constexpr RequestField Of(RequestFieldId id) {
        return {id, [](UserEditGuard& user, RequestDto& dto) { dto.*Member = Steps.Purge(user); },
                [](UserEditGuard& user, RequestDto& dto, bool isNewState) {
                    // Never given back twice.
                    if (dto.*Member) Return(Steps, user, std::exchange(dto.*Member, {}), isNewState);
                },
                Steps.Apply, [](const RequestDto& dto) { return Steps.Undo && dto.*Member; }};
    }

private:
    template <class T>
    static void Return(const RequestFieldSteps<T>& steps, UserEditGuard& user, const T& value, bool isNewState) {
        if (isNewState && steps.UndoOnNewState) return steps.UndoOnNewState(user, value);
        if (steps.Undo) steps.Undo(user, value);
        if (isNewState && steps.Apply) steps.Apply(user);
    }
};

}

/// The linker gathers these pointers from all sources.
#define VANTREL_REQUEST_FIELD(Name, ...)                                                                             \
    static constexpr ::vantrel::RequestFieldSteps<decltype(::vantrel::RequestDto::Name)> requestFieldSteps##Name = { \
        __VA_ARGS__};                                                                                                \
    static constexpr ::vantrel::RequestField requestField##Name =                                                    \
        ::vantrel::RequestField::Of<&::vantrel::RequestDto::Name, requestFieldSteps##Name>(                          \
            ::vantrel::RequestFieldId::Name);                                                                        \
    [[gnu::section("vantrel_request_fields"),                                                                        \
      gnu::used]] static const ::vantrel::RequestField* const requestFieldEntry##Name = &requestField##Name;
