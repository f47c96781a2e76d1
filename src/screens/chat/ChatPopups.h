#pragma once

#include "screens/chat/ChatRooms.h"
#include "screens/controls/UserNoteContext.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/ToOpen.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

enum class AllianceMemberRankId : int32_t;

/// Parameters of the popup with actions for the author of a chat message.
class ChatUserState : public StateFor<PopupType::ChatUserPopup> {
public:
    int64_t UserId = 0;
    /// Called when the player wants to answer the message. Null if the player can't answer.
    Action<> OnAnswer;
    /// The room where the message was written, or null if it isn't a room of the alliance.
    std::optional<vantrel::AllianceChatRoomId> AllianceChatRoomId;
};

/// A popup with actions for the author of a chat message.
class ChatUserContext : public PopupContextRefreshable<ChatUserState> {
    VANTREL_OBJECT(ChatUserContext)
public:
    Child<vantrel::UserNoteContext> UserNote;
    BoolProperty ShowAnswerButton;
    // `ShowBanButton` is true if the player may ban the author, because the player moderates the alliance's chat.
    // `IsBanned` is true if the author is banned now. The button then ends the ban.
    BoolProperty ShowBanButton, IsBanned;
    StringProperty BanButtonText, BanText;

    void OnAnswerClick();
    void OnWriteMessageClick();
    void OnGotoSectorClick();
    void OnBanClick();
    void OnCloseClick() { ClosePopup(); }

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

/// Parameters of the popup where the alliance's leader creates or changes a chat room.
class AllianceChatSettingsState : public StateFor<PopupType::AllianceChatSettingsPopup> {
public:
    AllianceChatRoomId Room;
    explicit AllianceChatSettingsState(AllianceChatRoomId room) : Room(room) {}
};

/// A rank with a switch that allows its members to read a room.
class ChatRankContext : public Context {
    VANTREL_OBJECT(ChatRankContext)
public:
    struct State {
        AllianceMemberRankId Rank;
        bool IsSelected;
    };
    StringProperty Name;
    BoolProperty IsOn;

    void Set(const State& state);
    void OnSwitch() { IsOn.Set(!IsOn); }
    AllianceMemberRankId Rank() const noexcept { return _rank; }

private:
    AllianceMemberRankId _rank{};
};

/// A popup where the alliance's leader creates or changes a chat room.
class AllianceChatSettingsContext : public PopupContext<AllianceChatSettingsState> {
    VANTREL_OBJECT(AllianceChatSettingsContext)
public:
    StringProperty Title, ChatName;
    Child<ContextList<ChatRankContext>> Ranks;
    BoolProperty IsNewChat;

    void OnSaveClick();
    void OnDeleteClick();
    void OnCloseClick() { ClosePopup(); }

protected:
    void Set() override;

private:
    bool IsNameExists() const;
};

}
