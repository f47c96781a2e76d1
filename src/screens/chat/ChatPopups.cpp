#include "screens/chat/ChatPopups.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceChatCommands.h"
#include "model/alliance/AllianceChatData.h"
#include "model/alliance/AllianceChatWrapper.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AlliancePermissionData.h"
#include "model/alliance/AlliancePermissionWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "net/ServerTimeManager.h"
#include "screens/alliance/AllianceInfoHelper.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/MailStates.h"
#include "screens/scene/MainSceneManager.h"
#include "services/text/Localized.h"
#include "services/text/ProfanityManager.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(ChatUserContext, PopupContextRefreshableBase,
             FIELD(UserNote), FIELD(ShowAnswerButton), FIELD(ShowBanButton), FIELD(IsBanned), FIELD(BanButtonText),
             FIELD(BanText), METHOD(OnAnswerClick), METHOD(OnWriteMessageClick), METHOD(OnGotoSectorClick),
             METHOD(OnBanClick), METHOD(OnCloseClick))
VANTREL_TYPE(ChatRankContext, Context, FIELD(Name), FIELD(IsOn), METHOD(OnSwitch))
VANTREL_TYPE(AllianceChatSettingsContext, PopupContextBase,
    FIELD(Title), FIELD(ChatName), FIELD(Ranks), FIELD(IsNewChat), METHOD(OnSaveClick), METHOD(OnDeleteClick),
    METHOD(OnCloseClick))

static constexpr TimeSpan BanLength{TimeSpan::TicksPerHour};

void ChatUserContext::Subscribe(const UserReadGuard& user) {
    Subscriber.EnableOnNormalized(user);
    Subscriber.Enable(AppModel::UserNotes().NotesChanged);
    Subscriber.Enable(user.Alliance().Chat().OnRoomsChanged);
}

/// Shows the author of the message. Moderators of the alliance's chat also see whether the author is banned, and a
/// button for changing this.
void ChatUserContext::Refresh(const UserReadGuard& user) {
    UserNote->Set(CurrentState->UserId);
    ShowAnswerButton.Set(static_cast<bool>(CurrentState->OnAnswer));
    const auto rank = user.Alliance().UserRankId();
    const auto& roomId = CurrentState->AllianceChatRoomId;
    ShowBanButton.Set(roomId && rank && Features()->AllianceChatModerationEnabled &&
                      user.Alliance().Permissions().HasPermission(*rank, AlliancePermissionType::ChatModerator));
    if (!ShowBanButton) return;
    const auto room = ChatRooms::GetSettings(user, *roomId);
    const auto ban =
        room && room->BannedMembers ? room->BannedMembers.GetValueOrDefault(CurrentState->UserId) : nullptr;
    const auto remainingTime = ban ? ban->BannedUntil - AppModel::ServerTime().UtcNow() : TimeSpan();
    IsBanned.Set(remainingTime > TimeSpan());
    BanButtonText.Set(IsBanned ? Localized("popup-chatUser-unban")
                               : Localized("popup-chatUser-ban", ChatRooms::GetBanText(BanLength)));
    BanText.Set(IsBanned ? Localized("popup-chatUser-unbanTimer", ChatRooms::GetBanText(remainingTime)) : String(""));
}

void ChatUserContext::OnAnswerClick() {
    ClosePopup();
    CurrentState->OnAnswer.SafeInvoke();
}

void ChatUserContext::OnWriteMessageClick() {
    ClosePopup();
    AppViewModel::Forms()->Open(New<MailDialogState>(CurrentState->UserId));
}

void ChatUserContext::OnGotoSectorClick() {
    MainSceneManager::OfferToGo("controls-avatarTemplate-goToMapAlert", AppModel::UserNotes()[CurrentState->UserId]);
}

void ChatUserContext::OnBanClick() {
    const auto room = *CurrentState->AllianceChatRoomId;
    if (IsBanned)
        Do(New<AllianceChatUnbanUserCmd>(CurrentState->UserId, room), {this, &ChatUserContext::MarkAsDirty});
    else
        Do(New<AllianceChatBanUserCmd>(CurrentState->UserId, room, BanLength), {this, &ChatUserContext::MarkAsDirty});
}

void ChatRankContext::Set(const State& state) {
    _rank = state.Rank;
    Name.Set(AllianceInfoHelper::GetRankName(state.Rank));
    IsOn.Set(state.IsSelected);
}

/// Shows the name of the room and the ranks that can read it. For a new room, suggests a name and the usual ranks.
void AllianceChatSettingsContext::Set() {
    using enum AllianceMemberRankId;
    const auto id = CurrentState()->Room;
    const auto room = ChatRooms::GetSettings(AppModel::ReadUser(), id);
    const bool isMain = id == AllianceChatRoomId::Main;
    IsNewChat.Set(!room);
    Title.SetLocalizedValue(room ? "popup-chatSettings-changeChatTitle" : "popup-chatSettings-createChatTitle");
    if (room)
        ChatName.Set(room->Name);
    else
        ChatName.SetLocalizedValue(isMain ? "popup-chatSettings-defaultMainChatName"
                                          : "popup-chatSettings-defaultTrustedChatName");
    // A lower rank has a higher number. By default, the main room is for everybody except trainees, and the trusted
    // room only for the leader, deputies and procurators. The leader has no switch, because the leader can always read
    // all rooms.
    const auto lowestUsualRank = isMain ? Recruit : Procurator;
    auto ranks = List<ChatRankContext::State>::New();
    for (const auto rank :
         {Deputy, Procurator, Elite, Diplomat, Attacker, Intelligence, Defender, Staff, Recruit, Trainee})
        ranks.Add({rank, room ? room->Admits(rank) : rank <= lowestUsualRank});
    Ranks->Set(ranks);
}

/// Returns true if another room already has this name. This can be a room that always exists, for example the global
/// one, or another room that the leader has created.
bool AllianceChatSettingsContext::IsNameExists() const {
    const auto& name = ChatName.Value();
    for (const char* key : {"forms-chat-alliance-main", "forms-chatForm-globalTabName",
                            "forms-chatForm-regionalTabName", "forms-chatForm-allianceTabName"})
        if (Localized(key) == name) return true;
    const auto rooms = AppModel::ReadUser().Alliance().Chat().Rooms();
    return rooms && rooms.Any([&](const auto& room) {
        return room.Key != static_cast<int32_t>(CurrentState()->Room) && room.Value && room.Value->Name == name;
    });
}

/// Creates or changes the room and then opens it. Shows a message if the name isn't allowed.
void AllianceChatSettingsContext::OnSaveClick() {
    ChatName.Set(ChatName.Value().TrimEnd(" "));
    if (!ProfanityManager::CheckChatName(ChatName)) return ShowMessage("popup-allianceChatSettings-badWords");
    if (IsNameExists()) return ShowMessage("popup-allianceChatSettings-nameAlreadyExists");
    auto ranks = List<int32_t>::New();
    for (int32_t i = 0; i < Ranks->Count(); ++i)
        if ((*Ranks)[i]->IsOn) ranks.Add(static_cast<int32_t>((*Ranks)[i]->Rank()));
    ranks.Add(static_cast<int32_t>(AllianceMemberRankId::Leader));  // the leader can always read the room
    Do(New<SetAllianceChatRoomCmd>(CurrentState()->Room, ChatName.Value(), ranks), [this] {
        const bool isMain = CurrentState()->Room == AllianceChatRoomId::Main;
        MainSceneManager::Scene()->Chat->Select(isMain ? ChatTab::AllianceMain : ChatTab::AllianceTrusted);
        ClosePopup();
    });
}

void AllianceChatSettingsContext::OnDeleteClick() {
    Ask(Warning(Localized("popup-allianceChatSettings-deleteConfirmation")),
        New<RemoveAllianceChatRoomCmd>(CurrentState()->Room), {this, &AllianceChatSettingsContext::ClosePopup});
}

}
