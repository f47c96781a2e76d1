#include "screens/controls/UserNoteContext.h"

#include "base/Clone.h"
#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceGetNotesCmd.h"
#include "model/alliance/AllianceNote.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/config/StaticData.h"
#include "model/config/StaticUserLevelData.h"
#include "model/economy/ShopWrapper.h"
#include "model/map/MapPos.h"
#include "model/map/MapWrapper.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/messages/KnownUserWrapper.h"
#include "model/messages/KnownUsersData.h"
#include "model/messages/UserContactData.h"
#include "model/messages/UserContactWrapper.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/CharacterWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "model/settings/ShopSettings.h"
#include "screens/controls/AvatarHelper.h"
#include "screens/controls/FollowNote.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/PlayerStates.h"
#include "screens/troops/LocationsHelper.h"
#include "services/accounts/AuthManager.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(UserContactsButtonContext, Context, FIELD(ContactGroupId), METHOD(OnClick))
VANTREL_TYPE(UserNoteContext, RefreshableContext,
    FIELD(SectorName), FIELD(MapPosX), FIELD(MapPosY), FIELD(MapPos), FIELD(AllianceName), FIELD(ExtendedAllianceName),
    FIELD(Status), FIELD(UserStatusIndex), FIELD(AvatarAbr), FIELD(CurrentExperience), FIELD(ExperienceForNextLevel),
    FIELD(IsContactsAvailable), FIELD(IsCurrentUser), FIELD(HasPage), FIELD(IsFavoriteUser), FIELD(FavUserTypeId),
    FIELD(Level), FIELD(AvatarContext), FIELD(UserContactsContext), METHOD(OnNoteAddClick),
    METHOD(OnAvatarClick))
VANTREL_TYPE(UserLevelControlContext, RefreshableContext,
    FIELD(IsLevelUpAvailable), FIELD(LevelProgress), FIELD(Experience), METHOD(OnBuyLevelUp), METHOD(OnOpenLevelsInfo))

void UserContactsButtonContext::Set(const UserReadGuard& user, int64_t id, bool isLocation) {
    _targetId = id;
    _isLocation = isLocation;
    ContactGroupId.Set(user.Contacts().GetContactGroup(ContactId(id, isLocation)));
}

void UserContactsButtonContext::OnClick() {
    const ContactId id(_targetId, _isLocation);
    AppViewModel::Popups()->CloseAllPopups();
    if (const auto group = UserContactGroupId{ContactGroupId.Value()}; group != UserContactGroupId::None)
        AppViewModel::Forms()->Open(New<PvpContactsState>(group, id));
    else
        AppViewModel::Popups()->Open(New<UserContactsChangeState>(id));
}

void UserNoteContext::Set(const Ref<const UserNote>& note) { Set(note ? note->Id : -1); }

void UserNoteContext::Set(int64_t userId) {
    if (userId == _userId && !_staticNote) return;
    _userId = userId;
    _staticNote = nullptr;
    MarkAsDirtyAndResubscribe();
}

void UserNoteContext::SetStatic(const Ref<const UserNote>& note, int32_t clusterId) {
    const auto id = note ? note->Id : -1;
    if (id == _userId && _clusterId == clusterId) return;
    _clusterId = clusterId;
    _userId = id;
    _staticNote = note;
    Show(/*user=*/nullptr);
}

static Ref<const AllianceNote> GetAlliance(int64_t userId) {
    const auto note = AppModel::UserNotes()[userId];
    return note && note->AllianceId ? AppModel::AllianceNotes()[*note->AllianceId] : nullptr;
}

/// Refreshes when the shown information changes. The client has the full state of the current player, so this state
/// raises the events. Of other players, the client has only notes with their public data, so it follows the notes.
void UserNoteContext::Subscribe(const UserReadGuard& user) {
    if (_staticNote || _userId < 0) return;
    if (_userId == AppModel::UserId()) {
        Subscriber.Enable(user.Map().OnMapPosChanged);
        Subscriber.Enable(user.Experience().OnChanged);
        Subscriber.Enable(user.Experience().OnLevelChanged);
        Subscriber.Enable(user.Sector().OnUserInfoChanged);
        Subscriber.Enable(user.Character().OnCharacterChanged);
    } else {
        FollowNote(Subscriber, AppModel::UserNotes(), _userId);
        FollowResult(Subscriber, AppModel::AllianceNotes().NotesChanged, [id = _userId] { return GetAlliance(id); });
        Subscriber.Enable(user.KnownUsers().OnFavoriteUsersChanged);
        Subscriber.Enable(user.Contacts().OnChanged);
    }
}

/// Shows the player. Unknown players are shown as "???". If `user` is null, the relation to the current player isn't
/// shown. `_staticNote` is set for players of other game worlds.
void UserNoteContext::Show(const UserReadGuard* user) {
    const auto note = _staticNote ? _staticNote : AppModel::UserNotes()[_userId];
    const auto pos = note && note->IsActiveOrMovingOnMap() ? note->MapPos : nullptr;
    MapPos.Set(LocationsHelper::GetMapPosString(pos));
    MapPosX.Set(pos ? vantrel::ToString(pos->X) : String("??"));
    MapPosY.Set(pos ? vantrel::ToString(pos->Y) : String("??"));
    HasPage.Set(note && _userId > 0 && !_staticNote);
    if (!note) return ShowUnknown();
    if (user) ShowRelation(*user, note);
    SectorName.Set(note->SectorName);
    Level.Set(note->Level);
    _vipLevel = note->ActiveVipLevel;
    if (_staticNote) return ShowStaticPlayer(note);
    ShowAlliance(note->AllianceId ? AppModel::AllianceNotes()[*note->AllianceId] : nullptr);
    AvatarContext->Set(user, note);
}

void UserNoteContext::ShowUnknown() {
    SectorName.Set("???");
    ShowAlliance(nullptr);
    Status.Set("");
    IsCurrentUser.Set(false);
    IsFavoriteUser.Set(false);
    IsContactsAvailable.Set(false);
    AvatarContext->SetVozivud();  // a character of the game, as a placeholder
}

/// Shows the portrait and the alliance of a player who can belong to another game world. The alliance must be requested
/// from that world, so its emblem and its name appear later.
void UserNoteContext::ShowStaticPlayer(const Ref<const UserNote>& note) {
    if (!note->AllianceId) {
        ShowAlliance(nullptr);
        return ShowStaticAvatar(note);
    }
    // `AvatarContext` would look for the alliance in the current game world. So first show the portrait without it.
    const auto noteWithoutAlliance = Clone(note);
    noteWithoutAlliance->AllianceId.reset();
    ShowStaticAvatar(noteWithoutAlliance);
    FetchAlliance(*note->AllianceId);
}

/// Shows the names of the alliance to which the shown player belongs. Clears them if `alliance` is null.
void UserNoteContext::ShowAlliance(const Ref<const AllianceNote>& alliance) {
    if (!alliance) {
        for (auto* text : {&AllianceName, &AvatarAbr, &ExtendedAllianceName}) text->Set("");
        return;
    }
    AllianceName.Set(alliance->Name);
    AvatarAbr.Set(alliance->ShortName);
    ExtendedAllianceName.SetFormat("{0} {1}", Localized("controls-globalMapLocationMenu-occupantAlliance"),
                                   alliance->Name);
}

/// Requests the alliance of a player from another game world, and shows it. `AppModel::AllianceNotes()` contains only
/// alliances of the current game world, so the note isn't stored there.
void UserNoteContext::FetchAlliance(int64_t allianceId) {
    const auto request =
        New<AllianceGetNotesCmd>(List<int64_t>{allianceId}, /*updateNotes=*/false)->SetCluster(_clusterId);
    _fetch->Send(request->IfOk([self = Ref(this), note = _staticNote](const Ref<AllianceGetNotesCmd>& cmd) {
        if (self->_staticNote != note) return;  // another player is shown by now
        const auto& notes = cmd->Response()->Output();
        const auto alliance = notes ? notes.FirstOrDefault() : nullptr;
        self->ShowAlliance(alliance);
        if (alliance) self->ShowStaticAvatar(note, alliance);
    }));
}

void UserNoteContext::ShowStaticAvatar(const Ref<const UserNote>& note, const Ref<const AllianceNote>& alliance) {
    AvatarContext->Set(nullptr, note, alliance);
    if (!AppModel::IsActive() || _clusterId != AppModel::Auth().GetCurrentClusterId()) AvatarContext->LeadNowhere();
}

/// Shows how the current player is related to the shown player: as a contact or favourite, and as a friend or an enemy.
/// Also shows the experience if this is the current player.
void UserNoteContext::ShowRelation(const UserReadGuard& user, const Ref<const UserNote>& note) {
    const bool hasContacts = Features()->UserContact->Enabled;
    IsCurrentUser.Set(_userId == AppModel::UserId());
    IsContactsAvailable.Set(hasContacts);
    if (hasContacts) UserContactsContext->Set(user, _userId, /*isLocation=*/false);
    // On servers with contacts, the contacts replace the favourites.
    const auto favorite = hasContacts ? nullptr : user.KnownUsers().GetFavoriteUser(_userId);
    constexpr int32_t NoIcon = -1;
    const int32_t icon = favorite ? AvatarHelper::GetFavoriteUserIconTypeId(favorite->TypeId) : NoIcon;
    IsFavoriteUser.Set(icon != NoIcon);
    FavUserTypeId.Set(icon);
    ShowExperience(user, note->Level);

    enum StatusIndex { Neutral, Friendly, Hostile };
    if (note->IsInactiveFreeOrLocked()) {
        UserStatusIndex.Set(Neutral);
        Status.Set("");
        return;
    }
    auto status = UserNoteManager::GetUserNoteStatus(user, note);
    // There is no text for the player's own status, so use `UnknownUser`, which is shown as "Neutral".
    if (status == UserNoteStatus::ThisUser) status = UserNoteStatus::UnknownUser;
    const bool isFriendly = status == UserNoteStatus::Ally || status == UserNoteStatus::Helper;
    if (isFriendly)
        UserStatusIndex.Set(Friendly);
    else
        UserStatusIndex.Set(status == UserNoteStatus::Enemy ? Hostile : Neutral);
    Status.SetLocalizedValue(Format("common-UserNoteStatus-{0}", vantrel::ToString(status)));
}

/// Shows how much experience the current player has collected for the next level. For other players and at the highest
/// level, shows 0.
void UserNoteContext::ShowExperience(const UserReadGuard& user, int32_t level) {
    const auto& points = StaticData::Current()->UserLevelData->PointsForLevel;
    const bool showsExperience = IsCurrentUser && level >= 1 && level < points.Count();
    const auto levelBegin = showsExperience ? points[level - 1] : 0;
    CurrentExperience.Set(showsExperience ? user.Experience().Experience() - levelBegin : 0);
    ExperienceForNextLevel.Set(showsExperience ? points[level] - levelBegin : 0);
}

/// Opens a popup where the current player can add the shown player to the favourites. If the list of favourites is
/// full, shows a message instead.
void UserNoteContext::OnNoteAddClick() {
    AppViewModel::Popups()->CloseAllPopups();
    if (AppModel::ReadUser().KnownUsers().CanAddFavoriteUser(_userId)) {
        const auto state = New<ContactsNoteState>();
        state->UserNote = this;
        AppViewModel::Alerts()->Open(state);
    } else {
        ShowMessage("popup-knownUsers-limitExceeded");
    }
}

void UserNoteContext::OnAvatarClick() {
    if (!AppModel::IsActive() || !HasPage) return;
    if (_userId == AppModel::UserId())
        AppViewModel::Forms()->Open(FormType::CurrentUserInfoForm);
    else
        AppViewModel::Forms()->Open(New<AnotherUserInfoState>(_userId));
}

void UserLevelControlContext::Subscribe(const UserReadGuard& user) { Subscriber.Enable(user.Experience().OnChanged); }

/// Shows how much experience the player has collected for the next level. `points[level - 1]` is the experience at
/// which a level begins.
void UserLevelControlContext::Refresh(const UserReadGuard& user) {
    const auto& points = StaticData::Current()->UserLevelData->PointsForLevel;
    const auto level = user.Experience().Level();
    if (level >= 1 && level < points.Count()) {
        const int64_t earnedPoints = user.Experience().Experience() - points[level - 1],
                      neededPoints = points[level] - points[level - 1];
        Experience.SetFormat("{0}/{1}", FormatHelper::Amount(earnedPoints), FormatHelper::Amount(neededPoints));
        LevelProgress.Set(static_cast<float>(earnedPoints) / static_cast<float>(neededPoints));
    } else if (level == points.Count()) {
        Experience.SetLocalizedValue("forms-currentUserInfo-maxLevel");
        LevelProgress.Set(1);
    }
    IsLevelUpAvailable.Set(user.Shop().IsExperienceForSale());
}

void UserLevelControlContext::OnBuyLevelUp() { AppViewModel::Popups()->Open(PopupType::PurchaseLevelUpPopup); }
void UserLevelControlContext::OnOpenLevelsInfo() { AppViewModel::Forms()->Open(FormType::PlayerLevelsInfoForm); }

}
