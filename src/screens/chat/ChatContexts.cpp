#include "screens/chat/ChatContexts.h"

#include <algorithm>

#include "base/Register.h"
#include "base/text/Utf8.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceChatData.h"
#include "model/alliance/AllianceChatWrapper.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceMembershipData.h"
#include "model/alliance/AllianceNote.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/MembershipWrapper.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/market/VipCommands.h"
#include "model/market/VipSupportWrapper.h"
#include "model/messages/ChatGetBanInfoCmd.h"
#include "model/messages/ChatManager.h"
#include "model/messages/ChatMessage.h"
#include "model/messages/ChatRefresh.h"
#include "model/messages/ChatRoom.h"
#include "model/messages/ChatSendMessageCmd.h"
#include "model/messages/ChatSettingsWrapper.h"
#include "model/messages/UserChatSettings.h"
#include "model/player/UserEditGuard.h"
#include "model/quests/QuestIds.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "net/ServerTimeManager.h"
#include "screens/chat/ChatPopups.h"
#include "screens/controls/AvatarHelper.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/AccountStates.h"
#include "screens/forms/RewardStates.h"
#include "screens/notifications/ClipboardManager.h"
#include "screens/scene/MainSceneManager.h"
#include "services/settings/LanguageHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/WaitingViewManager.h"

namespace vantrel {

VANTREL_TYPE(ChatFormItemContext, Context,
    FIELD(Date), FIELD(Time), FIELD(AuthorName), FIELD(Message), FIELD(Avatar), FIELD(AllianceShortName), FIELD(Color),
    FIELD(IsVip), FIELD(IsFirstInDay), FIELD(IsBanned), FIELD(CanTap), METHOD(OnClick), METHOD(OnSeen),
    METHOD(CopyToClipboard))
VANTREL_TYPE(ChatTabContext, Context, FIELD(Title), FIELD(UnreadCount), FIELD(IsSelected), METHOD(OnClick))
VANTREL_TYPE(ChatContext, FormContextBase,
    FIELD(Tabs), FIELD(Room), FIELD(Messages), FIELD(EmptyText), FIELD(Message), FIELD(MessageLimit), FIELD(IsBanned),
    FIELD(BanTime), FIELD(ShowRegional), FIELD(RegionalLanguage), FIELD(ShowAllianceChatSettings), FIELD(ShowAddChat),
    METHOD(OnNextRoom), METHOD(OnPreviousRoom), METHOD(SendMessageCallback), METHOD(OnAllianceSettings),
    METHOD(OnAddChat), METHOD(OnLanguagePopup))
VANTREL_TYPE(BottomChatItemContext, Context, FIELD(Text), FIELD(Messages), METHOD(OnClick))
VANTREL_TYPE(BottomChatContext, RefreshableContext,
             FIELD(ChatTabItems), FIELD(PageIndex), FIELD(VipSupportQuestInProgress),
             FIELD(UnreadMessagesCount))

/// Returns the text of a message. Messages of the game itself are translated to the player's language.
static String GetText(const ChatMessage& message) {
    const auto text =
        message.AdministrativeMessage ? ChatManager::GetAdministrativeMessage(message.AdministrativeMessage) : String();
    return text.IsNull() ? String(message.Text.ViewOrEmpty()) : text;
}

static String GetAuthorName(const ChatMessage& message) {
    if (message.AdministrativeMessage) return Localized("itemRenderer-chatFormItem-administrator");
    if (!String::IsNullOrEmpty(message.UserName)) return message.UserName;
    const auto note = AppModel::UserNotes()[message.UserId];
    return note ? String(note->FullName.ViewOrEmpty()) : String("");
}

/// Returns the colour of the message, which depends on its author. In rooms for everybody, the members of the player's
/// alliance have another colour than strangers. In the alliance's own rooms, everybody is a member, so nobody has this
/// colour.
ChatFormItemContext::MessageColor ChatFormItemContext::GetColor(const UserReadGuard& user, const State& state) {
    const auto& message = *state.Message;
    if (message.AdministrativeMessage) return MessageColor::Administrative;
    if (message.UserId < 0) return MessageColor::VipAgent;  // the support for VIP players has negative ids
    if (message.UserId == user.Id()) return MessageColor::CurrentUser;
    const bool isMember = !state.IsAllianceMessage && user.Alliance().HasAlliance() &&
                          user.Alliance().Membership().HasMember(message.UserId);
    return isMember ? MessageColor::AllianceMember : MessageColor::Standard;
}

int64_t ChatFormItemContext::KeyOf(const State& state) { return state.Message->Id; }

/// Shows a message with its time and its author.
void ChatFormItemContext::Set(const UserReadGuard& user, const State& state) {
    _state = state;
    const auto& message = *state.Message;
    const auto note = AppModel::UserNotes()[message.UserId];
    // In a room of the alliance, all authors belong to the same alliance, so the alliance isn't shown.
    const bool showsAlliance = note && note->AllianceId && !state.IsAllianceMessage;
    const auto alliance = showsAlliance ? AppModel::AllianceNotes()[*note->AllianceId] : nullptr;
    Date.Set(Localizer::GetLocalDateString(message.Time));
    Time.Set(Localizer::GetLocalTimeString(message.Time, /*addSeconds=*/false));
    AuthorName.Set(GetAuthorName(message));
    Message.Set(GetText(message));
    Avatar.Set(note && !message.AdministrativeMessage ? AvatarHelper::GetAvatarString(*note) : String(""));
    AllianceShortName.Set(alliance ? alliance->ShortName.ViewOrEmpty() : std::string_view());
    Color.Set(GetColor(user, state));
    IsVip.Set(note && note->ActiveVipLevel > 0);
    IsFirstInDay.Set(state.IsFirstInDay);
    IsBanned.Set(state.Banned);
    const bool isAuthorGone = note && note->IsInactiveFreeOrLocked();
    CanTap.Set(!message.AdministrativeMessage && message.UserId != user.Id() && !isAuthorGone);
}

void ChatFormItemContext::OnClick() {
    if (CanTap)
        _state.OnClick.SafeInvoke(std::abs(_state.Message->UserId), AuthorName.Value());
}

void ChatFormItemContext::OnSeen() { AppModel::Chat().ReadMessage(*_state.Message); }

void ChatFormItemContext::CopyToClipboard() {
    ClipboardManager::CopyToClipboard(Format("{0} [{1}]: {2}", Time.Value(), AuthorName.Value(), Message.Value()),
                                      Localized("common-copiedToClipboard"));
}

void ChatTabContext::Set(const State& state) {
    _state = state;
    Title.Set(state.Title);
    UnreadCount.Set(state.UnreadCount);
    IsSelected.Set(state.IsSelected);
}

static Ref<MainSceneChatContext> GetSelection() { return MainSceneManager::Scene()->Chat; }

/// Returns the name of the room. For rooms of the alliance, adds the number of members who can read them.
static String GetTitle(const UserReadGuard& user, ChatTab tab) {
    const auto members = [&] { return user.Alliance().Membership().Members(); };
    if (tab == ChatTab::Alliance) return Format("{0} ({1})", Localized("forms-chat-alliance-main"), members().Count());
    if (const auto room = ChatRooms::GetSettings(user, ChatRooms::GetAllianceRoom(tab))) {
        const auto canRead = [&](const auto& member) { return room->Admits(member->RankId); };
        return Format("{0} ({1})", room->Name, members().Count(canRead));
    }
    switch (tab) {
    case ChatTab::Global: return Localized("forms-chatForm-globalTabName");
    case ChatTab::Regional: return Localized("forms-chatForm-regionalTabName");
    case ChatTab::Vip: return Localized("forms-chatForm-vipTabName");
    default: return Localized("forms-chatForm-allianceTabName");
    }
}

void ChatContext::Initialize(const UserReadGuard& user) {
    TitleText.SetLocalizedValue("forms-chatForm-caption");
    AskForBans(user);
}

void ChatContext::OnEnabled() {
    OnTabChanged();  // the room may have changed while this screen was closed
    GetSelection()->CurrentTab.OnChange.Subscribe(_onTabChanged);
}

void ChatContext::OnDisabled() {
    if (const auto scene = MainSceneManager::Scene()) scene->Chat->CurrentTab.OnChange.Unsubscribe(_onTabChanged);
}

ChatTab ChatContext::Tab() { return GetSelection()->Tab(); }

void ChatContext::GoToRoom(int32_t step) {
    const auto rooms = ChatRooms::Available(AppModel::ReadUser());
    const int32_t index = rooms.IndexOf(Tab()) + step;
    if (index >= 0 && index < rooms.Count()) GetSelection()->Select(rooms[index]);
}

/// Asks the server whether the player is banned from any of the rooms. A banned player can't write, and the screen
/// shows the remaining time of the ban.
void ChatContext::AskForBans(const UserReadGuard& user) const {
    auto rooms = List<String>::New();
    const auto add = [&](const String& id) {
        if (!String::IsNullOrEmpty(id)) rooms.Add(id);
    };
    for (const auto tab : ChatRooms::Available(user)) {
        if (tab != ChatTab::Regional) {
            add(ChatRooms::GetId(user, tab));
            continue;
        }
        // Include the rooms of all languages, because the player can switch to any of them.
        for (const auto language : LanguageHelper::GetEnabledLanguages())
            add(AppModel::Chat().GetRegionalRoomId(language));
    }
    New<ChatGetBanInfoCmd>(rooms)->DisableErrorPopup()->Execute();
}

void ChatContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(AppModel::Chat().OnChatUpdated);
    Subscriber.Enable(user.Alliance().Chat().OnRoomsChanged);
    Subscriber.Enable(user.Alliance().OnChanged);
    Subscriber.Enable(user.ChatSettings().ChatChanged);
    Subscriber.EnableOnNormalized(user);
}

/// Shows the messages of the selected room and the list of all rooms. The leader of the alliance also sees the buttons
/// for adding and changing the alliance's rooms.
void ChatContext::Refresh(const UserReadGuard& user) {
    MessageLimit.Set(ChatSendMessageCmd::MaxMessageLength);
    const auto available = ChatRooms::Available(user);
    ShowMessages(user);
    Room.Set(Tab());
    Tabs->Set(available.Select([&](ChatTab tab) {
        return ChatTabContext::State{tab, GetTitle(user, tab), tab == Tab() ? 0 : ChatRooms::GetUnreadCount(user, tab),
                                     tab == Tab(), [](ChatTab chosen) { GetSelection()->Select(chosen); }};
    }));
    ShowRegional.Set(Tab() == ChatTab::Regional);
    RegionalLanguage.Set(LanguageHelper::LocalizedName(ChatRooms::GetRegionalLanguage(user)));
    const bool isLeader = user.Alliance().HasAlliance() && user.Alliance().UserRankId() == AllianceMemberRankId::Leader;
    const auto room = ChatRooms::GetAllianceRoom(Tab());
    ShowAllianceChatSettings.Set(isLeader && room && *room != AllianceChatRoomId::Common);
    // Each alliance has the room `Common`. In this room, the leader has a button for adding the rooms `Main` and
    // `Trusted`. Hide the button when both exist.
    const bool hasAllRooms = ChatRooms::GetSettings(user, AllianceChatRoomId::Main) &&
                             ChatRooms::GetSettings(user, AllianceChatRoomId::Trusted);
    ShowAddChat.Set(isLeader && room == AllianceChatRoomId::Common && Features()->ChatRoomsEnabled && !hasAllRooms);
    RefreshOnNormalized(user);
}

/// If the room has no messages, shows a text instead. Otherwise hides the text.
static void ShowEmptyText(StringProperty& text, ChatTab tab, int32_t messagesCount) {
    if (messagesCount > 0) return void(text.Set(""));
    switch (tab) {
    case ChatTab::Global: text.SetLocalizedValue("forms-chatForm-emptyGlobalChatMessage"); break;
    case ChatTab::Regional: text.SetLocalizedValue("forms-chatForm-emptyRegionalChatMessage"); break;
    case ChatTab::Vip: text.SetLocalizedValue("forms-chatForm-emptyVipChatMessage"); break;
    default: text.SetLocalizedValue("forms-chatForm-emptyAllianceChatMessage"); break;
    }
}

/// Lists the messages of the selected room. In the alliance's rooms, marks the authors who are banned. Remembers when
/// the next ban ends, because the list must be updated at that time.
void ChatContext::ShowMessages(const UserReadGuard& user) {
    const auto room = ChatRooms::Get(user, Tab());
    const auto allianceRoom = ChatRooms::GetAllianceRoom(Tab());
    const auto settings = ChatRooms::GetSettings(user, allianceRoom);
    const auto now = AppModel::ServerTime().UtcNow();
    auto states = List<ChatFormItemContext::State>::New();
    DateTime previousDay;
    _nextBanEnd.reset();
    if (room)
        for (const auto& message : room->Messages) {
            if (message->UserId == user.Id()) Message.OnListed(message->Text, message->Time);
            const auto ban = settings && settings->BannedMembers
                                 ? settings->BannedMembers.GetValueOrDefault(message->UserId)
                                 : nullptr;
            const bool isBanned = ban && ban->BannedUntil > now;
            if (isBanned) _nextBanEnd = std::min(_nextBanEnd.value_or(ban->BannedUntil), ban->BannedUntil);
            states.Add({.Message = message,
                        .IsAllianceMessage = allianceRoom.has_value(),
                        .Banned = isBanned,
                        .IsFirstInDay = message->Time.ToLocalTime().Date() != previousDay,
                        .OnClick = {this, &ChatContext::OnAuthorClick}});
            previousDay = message->Time.ToLocalTime().Date();
        }
    Messages->Set(user, states);
    ShowEmptyText(EmptyText, Tab(), states.Count());
    // If this is the room of the support for VIP players, tell the server that the player has read all its messages.
    if (Tab() == ChatTab::Vip) New<TrackLastVipChatMessageCmd>()->Execute();
}

/// VIP players get gifts from the game's support, for example on their birthday. The client receives each gift as a
/// quest. Opens the most important gift that the player hasn't taken yet. Returns false if there is none.
static bool TryOpenVipGift() {
    using Id = VipSupportQuestPrototypeId;
    static constexpr int32_t ByPriority[] = {
        Id::Anniversary,        Id::SecondAnniversary,   Id::ThirdAnniversary,    Id::Birthday,
        Id::Inactivity7Rewards, Id::Inactivity14Rewards, Id::Inactivity30Rewards, Id::Inactivity60Rewards,
        Id::Inactivity90Rewards};
    const auto user = AppModel::ReadUser();
    for (const int32_t id : ByPriority)
        if (const auto quest = user.Quests().GetStateByPrototype(id)) {
            AppViewModel::Popups()->Open(PopupType::VipQuestPopup, New<QuestRewardPopupState>(UserRef(user, quest)));
            return true;
        }
    return false;
}

void ChatContext::Close() {
    if (AppModel::IsActive() && !TryOpenVipGift() && VipSupportWrapper::IsVipRatingVisible())
        AppViewModel::Popups()->Open(PopupType::VipRatePopup);
    FormContextBase::Close();
}

void ChatContext::OnBackClick() {
    // If a popup is open above the chat, the back button closes only this popup, and the chat stays open.
    if (AppViewModel::CloseOpenedPopupOnBackClick(nullptr) || AppViewModel::WaitingView()->Active) return;
    FormContextBase::OnBackClick();
    if (AppModel::IsActive()) TryOpenVipGift();
}

void ChatContext::OnTabChanged() {
    OpenDraft();
    // Mark all messages as read, although the screen shows only the newest ones. Otherwise the room would stay marked
    // as unread.
    if (const auto room = ChatRooms::Get(AppModel::ReadUser(), Tab()))
        for (const auto& message : room->Messages) AppModel::Chat().ReadMessage(*message);
    MarkAsDirty();
}

void ChatContext::OpenDraft() {
    Message.Open(Format("chat.{0}", ChatRooms::GetId(AppModel::ReadUser(), Tab()).ViewOrEmpty()));
}

/// Returns when the player's ban from the selected room ends. A ban can come from the game's moderators or, in the
/// alliance's rooms, from the alliance. Returns null if the player isn't banned. The result can also be in the past,
/// because the alliance's list still contains bans that have ended.
std::optional<DateTime> ChatContext::GetBanEnd(const UserReadGuard& user) const {
    const auto id = ChatRooms::GetId(user, Tab());
    const auto info = String::IsNullOrEmpty(id) ? nullptr : AppModel::Chat().GetBanInfo(id);
    if (info && info->BannedUntil > AppModel::ServerTime().UtcNow()) return info->BannedUntil;
    const auto settings = ChatRooms::GetSettings(user, ChatRooms::GetAllianceRoom(Tab()));
    const auto ban =
        settings && settings->BannedMembers ? settings->BannedMembers.GetValueOrDefault(user.Id()) : nullptr;
    return ban ? std::optional(ban->BannedUntil) : std::nullopt;
}

void ChatContext::RefreshOnNormalized(const UserReadGuard& user) {
    if (_nextBanEnd && *_nextBanEnd <= AppModel::ServerTime().UtcNow()) ShowMessages(user);
    const auto banEnd = GetBanEnd(user);
    const auto remainingTime = banEnd ? *banEnd - AppModel::ServerTime().UtcNow() : TimeSpan();
    IsBanned.Set(remainingTime > TimeSpan());
    BanTime.Set(IsBanned ? ChatRooms::GetBanText(remainingTime) : String(""));
}

/// Shortens a text to the allowed length. The input field stops the player from typing more. But the "Answer" button
/// adds the name of another player to the text, which can make it too long.
static String Shorten(const String& text) {
    int32_t count = 0;
    const Utf8::Characters characters(text);
    for (auto character = characters.begin(); character != characters.end(); ++character) {
        ++count;
        // `Place()` is the position of the character in bytes. Remove this character and the text after it.
        if (count > ChatSendMessageCmd::MaxMessageLength) return text.Remove(static_cast<int32_t>(character.Place()));
    }
    return text;
}

bool ChatContext::IsOnlyAddressed() const {
    const auto text = Message.Value().Trim();
    for (int32_t i = 0; i < Messages->Count(); ++i)
        if (text == (*Messages)[i]->AuthorName.Value() + ":") return true;
    return false;
}

/// Sends the draft to the selected room. Does nothing if the draft contains only the name of another player. If the
/// server refuses the message, the draft isn't deleted.
void ChatContext::SendMessageCallback() {
    const auto text = Shorten(Message.Value().Trim()).Trim();
    if (text == "" || IsOnlyAddressed() || !AppModel::IsActive()) return;
    const auto user = AppModel::ReadUser();
    // The player can write only when the player's base has a place on the map.
    if (!user.MapPos()) return ShowMessage("controls-messageBox-youCantChatNow");
    const auto room = ChatRooms::GetId(user, Tab());
    if (String::IsNullOrEmpty(room)) return;
    Message.OnSending();
    Do(New<ChatSendMessageCmd>(text, room)->IfOk([room, sent = Message.Value()](const auto& cmd) {
        const auto& answer = cmd->Response()->Output();
        const bool isRefused = answer && !answer->Status;
        // The draft of a room has the key "chat." and the id of the room, see OpenDraft().
        if (!isRefused) return DraftProperty::OnSent(Format("chat.{0}", room), sent);
        // If the answer contains the end of a ban, the screen already shows the remaining time. Otherwise, tell the
        // player that the server has refused the message.
        if (!answer->BannedUntil) ShowMessage("forms-chatForm-refused");
    }));
}

void ChatContext::OnLanguagePopup() {
    const auto language = ChatRooms::GetRegionalLanguage(AppModel::ReadUser());
    AppViewModel::Popups()->Open(PopupType::ChatLanguagePopup,
                                 New<ChooseLanguageState>(language, Action<Language>(this, &ChatContext::OnLanguage)));
}

void ChatContext::OnLanguage(Language language) {
    const auto user = AppModel::EditUser();
    auto settings = user.ChatSettings().Get();
    if (!settings) {
        settings = New<UserChatSettings>();
        // Without settings, the public rooms show all events. In new settings, most events are turned off. Turn them
        // on, because the player only wants to change the language.
        settings->RadioDiplomaticRelations = settings->RadioTowerActions = settings->RadioAchievements =
            settings->RadioWeeklyRatings = settings->RadioTowersAdded = true;
    }
    settings->SelectedRegionalChat = LanguageHelper::ToLocale(language);
    user.ChatSettings().Update(settings);
    OnTabChanged();
}

/// Opens a popup with actions for the author of a message. If the player answers, the draft gets the author's name.
/// Does nothing if the author is the game or the current player, or if the author's base doesn't exist any more.
void ChatContext::OnAuthorClick(int64_t userId, const String& name) {
    const auto note = AppModel::UserNotes()[userId];
    if (userId < 1 || !note || userId == AppModel::UserId() || note->IsInactiveFreeOrLocked()) return;
    const auto state = New<ChatUserState>();
    state->UserId = userId;
    state->AllianceChatRoomId = ChatRooms::GetAllianceRoom(Tab());
    if (!IsBanned)  // a banned player can't answer
        state->OnAnswer = [self = Ref(this), name] {
            // If the draft contains only the name from an earlier answer, replace this name.
            self->Message.SetFormat("{0} {1}: ", self->IsOnlyAddressed() ? String("") : self->Message.Value(), name);
        };
    AppViewModel::Popups()->Open(state);
}

void ChatContext::OpenRoomSettings(AllianceChatRoomId room) {
    AppViewModel::Popups()->Open(New<AllianceChatSettingsState>(room));
}

void ChatContext::OnAllianceSettings() { OpenRoomSettings(*ChatRooms::GetAllianceRoom(Tab())); }

void ChatContext::OnAddChat() {
    const auto user = AppModel::ReadUser();
    OpenRoomSettings(ChatRooms::GetSettings(user, AllianceChatRoomId::Main) ? AllianceChatRoomId::Trusted
                                                                 : AllianceChatRoomId::Main);
}

void BottomChatItemContext::Set(const UserReadGuard& user, ChatTab tab) {
    static constexpr int32_t ShownCount = 2;
    _tab = ChatRooms::GetWithMessages(user, tab);
    auto states = List<ChatFormItemContext::State>::New();
    if (const auto room = ChatRooms::Get(user, _tab))
        for (const auto& message : room->Messages.Skip(std::max(room->Messages.Count() - ShownCount, 0)))
            states.Add({.Message = message, .IsAllianceMessage = ChatRooms::GetAllianceRoom(_tab).has_value()});
    Messages->Set(user, states);
    ShowEmptyText(Text, _tab, states.Count());
}

void BottomChatItemContext::OnClick() {
    GetSelection()->Select(_tab);
    AppViewModel::Forms()->Open(FormType::ChatForm);
}

void BottomChatContext::OnEnabled() { GetSelection()->CurrentTab.OnChange.Subscribe(_onTabChanged); }
void BottomChatContext::OnDisabled() {
    if (const auto scene = MainSceneManager::Scene()) scene->Chat->CurrentTab.OnChange.Unsubscribe(_onTabChanged);
}

void BottomChatContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(AppModel::Chat().OnChatUpdated);
    Subscriber.Enable(AppModel::Chat().OnUnreadUpdated);
    Subscriber.Enable(user.Alliance().OnChanged);
    Subscriber.Enable(user.Alliance().Chat().OnRoomsChanged);
    Subscriber.Enable(user.ChatSettings().ChatChanged);
    Subscriber.Enable(user.VipSupport().OnChange);
}

void BottomChatContext::Refresh(const UserReadGuard& user) {
    _tabs = ChatRooms::Available(user);
    ChatTabItems->Set(user, _tabs);
    VipSupportQuestInProgress.Set(user.VipSupport().HasUserJoined());
    UnreadMessagesCount.Set(user.VipSupport().GetUnreadMessagesCount());
    ShowPage();
}

void BottomChatContext::ShowPage() {
    const int32_t page = _tabs.IndexOf(GetSelection()->Tab());
    if (page >= 0) PageIndex.Set(page);
}

void BottomChatContext::OnSwiped() {
    if (PageIndex < _tabs.Count()) GetSelection()->Select(_tabs[PageIndex]);
}

}
