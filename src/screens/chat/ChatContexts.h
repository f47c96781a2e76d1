#pragma once

#include <optional>

#include "screens/chat/ChatRooms.h"
#include "screens/controls/Drafts.h"
#include "screens/controls/InputControls.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class ChatMessage;

/// A message in the chat.
class ChatFormItemContext : public Context {
    VANTREL_OBJECT(ChatFormItemContext)
public:
    VANTREL_NESTED_ENUM(MessageColor, int32_t, CurrentUser = 0, AllianceMember = 1, Standard = 2, Administrative = 3,
                        VipAgent = 4)
    struct State {
        Ref<ChatMessage> Message;
        bool IsAllianceMessage = false;
        /// True if the author is currently banned from this room.
        bool Banned = false;
        bool IsFirstInDay = false;
        /// Called with the id and the name of the author.
        Action<int64_t, const String&> OnClick = {};
    };
    StringProperty Date, Time, AuthorName, Message;
    /// The portrait of the author. "" for messages of the game itself.
    StringProperty Avatar;
    StringProperty AllianceShortName;
    /// Contains a `MessageColor`.
    IntProperty Color;
    BoolProperty IsVip, IsFirstInDay, IsBanned;
    /// True if a tap opens a popup with actions for the author. The author must be another player whose base still
    /// exists.
    BoolProperty CanTap;

    static int64_t KeyOf(const State& state);
    void Set(const UserReadGuard& user, const State& state);
    void OnClick();
    void OnSeen();
    void CopyToClipboard();

private:
    static MessageColor GetColor(const UserReadGuard& user, const State& state);

    State _state;
};

/// A chat room that the player can select.
class ChatTabContext : public Context {
    VANTREL_OBJECT(ChatTabContext)
public:
    struct State {
        ChatTab Tab;
        String Title;
        int32_t UnreadCount;
        bool IsSelected;
        Action<ChatTab> OnClick;
    };
    StringProperty Title;
    IntProperty UnreadCount;
    BoolProperty IsSelected;

    void Set(const State& state);
    void OnClick() { _state.OnClick(_state.Tab); }

private:
    State _state{};
};

/// The screen of the chat, `FormType::ChatForm`.
class ChatContext : public FormContextBase {
    VANTREL_OBJECT(ChatContext)
public:
    Child<ContextList<ChatTabContext>> Tabs;
    /// Contains the `ChatTab` of the selected room.
    IntProperty Room;
    Child<ContextList<ChatFormItemContext>> Messages;
    /// The text for a room without messages. "" if the room has messages.
    StringProperty EmptyText;
    /// The message that the player is writing. Each room has its own draft.
    DraftProperty Message;
    IntProperty MessageLimit;
    BoolProperty IsBanned;
    StringProperty BanTime;
    /// True if the regional room is open. The player can then select another language for it.
    BoolProperty ShowRegional;
    StringProperty RegionalLanguage;
    // `ShowAllianceChatSettings` shows the button for changing a room of the alliance. `ShowAddChat` shows the button
    // for adding a room. Only the alliance's leader sees them.
    BoolProperty ShowAllianceChatSettings, ShowAddChat;

    void OnNextRoom() { GoToRoom(1); }
    void OnPreviousRoom() { GoToRoom(-1); }
    void SendMessageCallback();
    void OnAllianceSettings();
    void OnAddChat();
    void OnLanguagePopup();
    void Close() override;
    void OnBackClick() override;

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    static ChatTab Tab();
    /// Selects the next room if `step` is 1, or the previous room if `step` is -1.
    static void GoToRoom(int32_t step);
    void OnTabChanged();
    const Action<> _onTabChanged{this, &ChatContext::OnTabChanged};
    void ShowMessages(const UserReadGuard& user);
    void AskForBans(const UserReadGuard& user) const;
    std::optional<DateTime> GetBanEnd(const UserReadGuard& user) const;
    void OnLanguage(Language language);
    void OnAuthorClick(int64_t userId, const String& name);
    void OpenDraft();
    /// Returns true if the draft contains only the name that the "Answer" button has inserted.
    bool IsOnlyAddressed() const;
    void OpenRoomSettings(AllianceChatRoomId room);

    /// The time when the next ban of a visible author ends.
    std::optional<DateTime> _nextBanEnd;
};

/// Shows the newest messages of a room on the main screen. A tap opens the room.
class BottomChatItemContext : public Context {
    VANTREL_OBJECT(BottomChatItemContext)
    /// The text for a room without messages. "" if the room has messages.
    StringProperty Text;
    Child<ContextList<ChatFormItemContext>> Messages;

    /// Shows the newest messages of the room. An alliance can have several rooms. If `tab` is one of them and is empty,
    /// shows the one with the newest message instead.
    void Set(const UserReadGuard& user, ChatTab tab);
    void OnClick();

private:
    ChatTab _tab{};
};

/// The small chat on the main screen. It has a page for each room that the player can read.
class BottomChatContext : public RefreshableContext {
    VANTREL_OBJECT(BottomChatContext)
    Child<ContextList<BottomChatItemContext>> ChatTabItems;
    /// The index of the visible page. The player can swipe to other pages.
    IntProperty PageIndex;
    /// True if the player has joined the support for VIP players. The support has its own chat room.
    BoolProperty VipSupportQuestInProgress;
    /// The number of unread messages from the support for VIP players.
    IntProperty UnreadMessagesCount;

protected:
    void SetUp() override { PageIndex.OnChange.Subscribe({this, &BottomChatContext::OnSwiped}); }
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void OnSwiped();
    void ShowPage();
    const Action<> _onTabChanged{this, &BottomChatContext::ShowPage};
    List<ChatTab> _tabs = List<ChatTab>::New();
};

}
