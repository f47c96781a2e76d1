#pragma once

#include <optional>

#include "screens/chat/ChatRooms.h"
#include "screens/controls/Drafts.h"
#include "screens/controls/InputControls.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class ChatMessage;

/// What somebody has written.
class ChatFormItemContext : public SimpleContext {
    VANTREL_OBJECT(ChatFormItemContext)
public:
    VANTREL_NESTED_ENUM(MessageColor, int32_t, CurrentUser = 0, AllianceMember = 1, Standard = 2, Administrative = 3,
                        VipAgent = 4)
    struct State {
        Ref<ChatMessage> Message;
        bool IsAllianceMessage = false;
        /// He may not write in this room for a while.
        bool Banned = false;
        bool IsFirstInDay = false;
        /// With the author and his name.
        Action<int64_t, const String&> OnClick = {};
    };
    StringProperty Date, Time, AuthorName, Message;
    /// The author's portrait; "" for the game's own messages.
    StringProperty Avatar;
    StringProperty AllianceShortName;
    /// A `MessageColor`.
    IntProperty Color;
    BoolProperty IsVip, IsFirstInDay, IsBanned;
    /// It leads to who wrote it, if that is another player who still has a base.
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

/// A room to choose.
class ChatTabContext : public SimpleContext {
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

/// `FormType::ChatForm`
class ChatContext : public FormContextBase {
    VANTREL_OBJECT(ChatContext)
public:
    Child<ContextList<ChatTabContext>> Tabs;
    /// The chosen one, as a `ChatTab`.
    IntProperty Room;
    Child<ContextList<ChatFormItemContext>> Messages;
    /// In place of them where nobody has written; otherwise "".
    StringProperty EmptyText;
    /// What the player is writing; each room has its own.
    DraftProperty Message;
    IntProperty MessageLimit;
    BoolProperty IsBanned;
    StringProperty BanTime;
    /// Of the regional room.
    BoolProperty ShowRegional;
    StringProperty RegionalLanguage;
    // For the alliance's leader: its rooms.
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
    /// So far to the right.
    static void GoToRoom(int32_t way);
    /// The player, or his alliance, has chosen another room.
    void OnTabChanged();
    const Action<> _onTabChanged{this, &ChatContext::OnTabChanged};
    void ShowMessages(const UserReadGuard& user);
    void AskForBans(const UserReadGuard& user) const;
    std::optional<DateTime> GetBanEnd(const UserReadGuard& user) const;
    void OnLanguage(Language language);
    void OnAuthorClick(int64_t userId, const String& name);
    void OpenDraft();
    /// "Answer" has written a name, and the player nothing.
    bool IsOnlyAddressed() const;
    void OpenRoomSettings(AllianceChatRoomId room);

    /// The next one of those who have written here.
    std::optional<DateTime> _nextBanEnd;
};

/// The newest messages of a room, on the main screen. A tap opens the room.
class BottomChatItemContext : public SimpleContext {
    VANTREL_OBJECT(BottomChatItemContext)
    /// In place of messages where nobody has written; otherwise "".
    StringProperty Text;
    Child<ContextList<ChatFormItemContext>> Messages;

    /// Shows another room of the alliance if `tab` is one that is empty.
    void Set(const UserReadGuard& user, ChatTab tab);
    void OnClick();

private:
    ChatTab _tab{};
};

/// A page for each room that the player may read.
class BottomChatContext : public RefreshableContext {
    VANTREL_OBJECT(BottomChatContext)
    Child<ContextList<BottomChatItemContext>> ChatTabItems;
    /// The page that is shown. The player may swipe to others.
    IntProperty PageIndex;
    /// He takes part in the support for important players.
    BoolProperty VipSupportQuestInProgress;
    /// Its answers.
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
