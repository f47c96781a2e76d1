#include "screens/scene/map/GlobalMapItemContexts.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceNote.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/StaticData.h"
#include "model/config/StaticMineData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/MonsterWrapper.h"
#include "model/heroes/UserMonstersData.h"
#include "model/map/LocationNote.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/MapWrapper.h"
#include "model/map/MineKindId.h"
#include "model/map/RaidLocation.h"
#include "model/map/RaidLocationType.h"
#include "model/map/RaidWrapper.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/market/VipWrapper.h"
#include "model/messages/KnownUserWrapper.h"
#include "model/messages/KnownUsersData.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "net/game/ServerTimeManager.h"
#include "screens/rules/AvatarHelper.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/scene/map/GlobalMapSectorsHelper.h"
#include "services/settings/FeatureSettings.h"
#include "services/settings/SettingsManager.h"
#include "services/text/LocalizedText.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/AppViewModelOf.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

VANTREL_TYPE(GlobalMapItemContext, RefreshableContext, "Assets.Mobile.ViewModel.MainScene.Map.GlobalMapItemContext",
             FIELD(Position), METHOD(OpenMenu))
VANTREL_TYPE(GlobalMapSectorContext, GlobalMapItemContext,
             "Assets.Mobile.ViewModel.MainScene.Map.GlobalMapSectorContext", FIELD(SectorName), FIELD(FlagCode),
             FIELD(Level), FIELD(IsInAlliance), FIELD(ShowNoviceDome), FIELD(FireEnabled), FIELD(MissileFireEnabled),
             FIELD(SectorSkinId), FIELD(SectorOwnerTypeId), FIELD(SectorTeleportationStateId), FIELD(Shield),
             FIELD(ShieldIcon), FIELD(HasVIP), FIELD(VIPLevel), FIELD(ShowNotesIcon), FIELD(NotesTypeId))
VANTREL_TYPE(GlobalMapLocationContext, GlobalMapItemContext,
             "Assets.Mobile.ViewModel.MainScene.Map.GlobalMapLocationContext", FIELD(Name), FIELD(Level),
             FIELD(MineTypeIndex), FIELD(IsDynamicMine), FIELD(IsOccupied))
VANTREL_TYPE(GlobalMapRaidLocationContext, GlobalMapItemContext,
             "Assets.Mobile.ViewModel.MainScene.Map.GlobalMapRaidLocationContext", FIELD(Name), FIELD(Level),
             FIELD(IsDestroyed), FIELD(LocationTypeIndex))
VANTREL_TYPE(GlobalMapMonsterContext, GlobalMapItemContext,
             "Assets.Mobile.ViewModel.MainScene.Map.GlobalMapMonsterContext", FIELD(Level), FIELD(ModelIndex),
             FIELD(IsDestroyed))
VANTREL_TYPE(GlobalMapTowerLocationContext, GlobalMapItemContext,
             "Assets.Mobile.ViewModel.MainScene.Map.GlobalMapTowerLocationContext", FIELD(Name), FIELD(Level),
             FIELD(HasPlayerOwner), FIELD(AvatarAbr))
VANTREL_TYPE(GlobalMapAllianceCityContext, GlobalMapItemContext,
             "Assets.Mobile.ViewModel.MainScene.Map.GlobalMapAllianceCityContext", FIELD(CityName), FIELD(Level),
             FIELD(AvatarAbr), FIELD(IsCurrentUser), FIELD(ShowNoviceDome), FIELD(FireEnabled))

/// The map goes there meanwhile.
static void OpenPopup(PopupType type, const Object& shown, MapPosStruct pos) {
    AppViewModel::Popups()->Open(type, const_cast<Object*>(&shown));
    AppViewModelOf<MainSceneManager>::Impl()->Context()->GlobalMap->Approached.Raise(pos);
}

/// "" when nobody holds it, or nothing is known of them.
static String AbbreviationOf(std::optional<int64_t> allianceId) {
    const auto note = allianceId ? AppModel::AllianceNotes()[*allianceId] : nullptr;
    return note && !String::IsNullOrEmpty(note->ShortName) ? Format("[{0}]", note->ShortName) : String("");
}

// Bases.

Ref<const UserNote> GlobalMapSectorContext::Find() const { return AppModel::UserNotes()[Note()->Id]; }

void GlobalMapSectorContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Map().OnChangingToMapPos);
    if (!Note()) return;
    Subscriber.Enable(AppModel::UserNotes().NoteChanged, [id = Note()->Id](int64_t changed) { return changed == id; });
    Subscriber.Enable(user.KnownUsers().OnFavoriteUsersChanged);
    if (Note()->Id != AppModel::UserId()) return;
    Subscriber.Enable(user.Experience().OnChanged);
    Subscriber.Enable(user.Sector().OnSkinChanged);
    Subscriber.Enable(user.Effect().OnEffectsChanged);
}

void GlobalMapSectorContext::OnRefresh(const UserReadGuard& user) {
    const auto& note = Note();
    const bool isOwn = note->Id == AppModel::UserId();
    const auto owner = GlobalMapSectorsHelper::GetSectorOwnerType(note).value_or(SectorOwnerType::ForeignUser);
    Position.Set(note->MapPos);
    SectorOwnerTypeId.Set(static_cast<int32_t>(owner));
    SectorTeleportationStateId.Set(
        static_cast<int32_t>(GlobalMapSectorsHelper::GetSectorTeleportationStateId(user, note)));
    SectorSkinId.Set(GlobalMapSectorsHelper::GetSectorFullSkinId(user, note));
    if (owner == SectorOwnerType::LandingZone)
        SectorName.SetLocalizedValue("popups-globalMapTeleport-portalName");
    else
        SectorName.Set(note->SectorName);
    Level.Set(isOwn ? user.Experience().Level() : note->Level);
    FlagCode.Set(note->CountryCode.IsNull() ? String("") : note->CountryCode);
    const bool isThere = note->IsActiveOrMovingOnMap();
    IsInAlliance.Set(note->AllianceId && isThere);
    ShowNoviceDome.Set(isThere && UserNoteManager::IsUserUnderNoviceProtection(note));
    ShowFires(user);
    ShowShield(user);
    ShowVip(user);
    ShowNote(user);
}

void GlobalMapSectorContext::ShowFires(const UserReadGuard& user) {
    const auto features = AppModel::Settings().Features();
    const auto burns = [now = AppModel::ServerTime().UtcNow(), isThere = Note()->IsActiveOrMovingOnMap()](
                           std::optional<DateTime> since, int32_t minutes) {
        return since && isThere && (now - *since).TotalMinutes() <= minutes;
    };
    FireEnabled.Set(burns(Note()->LastSectorRobberyDate, features->MapFireTimeMinutes));
    MissileFireEnabled.Set(burns(Note()->LastMissileStrikeDate, features->MapFireMissileTimeMinutes));
    if (FireEnabled || MissileFireEnabled)
        Subscriber.EnableOnNormalized(user);
    else
        Subscriber.DisableOnNormalized();
}

void GlobalMapSectorContext::ShowShield(const UserReadGuard& user) {
    const auto has = [&, now = AppModel::ServerTime().UtcNow()](EffectTypeId type) {
        return Note()->Id == AppModel::UserId() ? user.Effect().IsActiveEffectForCurrentUser(type)
                                                : Note()->HasEffect(type, now);
    };
    const bool isFull = has(EffectTypeId::UserFullProtection);
    Shield.Set(isFull || has(EffectTypeId::UserProtectionIntelligence));
    ShieldIcon.Set(isFull ? 0 : 1);
}

void GlobalMapSectorContext::ShowVip(const UserReadGuard& user) {
    const bool isOwn = Note()->Id == AppModel::UserId();
    HasVIP.Set(user.Vip().HasData() && !Note()->IsInactiveFreeOrLocked() &&
               (isOwn ? user.Vip().ActiveState() != nullptr : Note()->ActiveVipLevel.has_value()));
    if (HasVIP) VIPLevel.Set(isOwn ? user.Vip().VipLevel() : *Note()->ActiveVipLevel);
}

void GlobalMapSectorContext::ShowNote(const UserReadGuard& user) {
    const auto noted = Note()->IsInactiveFreeOrLocked() ? nullptr : user.KnownUsers().GetFavoriteUser(Note()->Id);
    const int32_t icon = noted ? AvatarHelper::GetFavoriteUserIconTypeId(noted->TypeId) : -1;
    ShowNotesIcon.Set(icon != -1);
    if (icon != -1) NotesTypeId.Set(icon);
}

void GlobalMapSectorContext::OpenMenu() {
    if (!Note()) return;
    if (Note()->Id == AppModel::UserId()) return AppViewModelOf<MainSceneManager>::Impl()->OpenSector();
    OpenPopup(
        Note()->IsInactiveFreeOrLocked() ? PopupType::GlobalMapTeleportPopup : PopupType::GlobalMapSectorMenuPopup,
        *Note(), Position);
}

// Locations.

Ref<const LocationNote> GlobalMapLocationNoteContext::Find() const { return AppModel::LocationNotes()[Note()->Id]; }

void GlobalMapLocationNoteContext::Subscribe(const UserReadGuard&) {
    if (Note())
        Subscriber.Enable(AppModel::LocationNotes().NoteChanged,
                          [id = Note()->Id](int64_t changed) { return changed == id; });
}

void GlobalMapLocationContext::OnRefresh(const UserReadGuard&) {
    const auto& note = Note();
    Position.Set(note->MapPos);
    IsDynamicMine.Set(note->IsDynamicMine());
    IsOccupied.Set(note->OccupantUserId.has_value());
    const auto type = StaticData::Current()->MineData->GetMineType(note->MineInfo->TypeId);
    Name.Set(IsDynamicMine ? LocalizedText::TextOf(type->TypeName) : note->Name);
    Level.Set(type->Level);
    MineTypeIndex.Set(static_cast<int32_t>(type->Kind()) +
                      (type->Kind() == MineKindId::Biochips ? type->Level - 1 : 0));
}

void GlobalMapLocationContext::OpenMenu() {
    if (!Note() || (Note()->IsDynamicMine() && Note()->IsExpiredDynamicMine())) return;
    OpenPopup(
        Note()->IsDynamicMine() ? PopupType::GlobalMapDynamicLocationMenuPopup : PopupType::GlobalMapLocationMenuPopup,
        *Note(), Position);
}

void GlobalMapRaidLocationContext::Subscribe(const UserReadGuard& user) {
    if (Note())
        Subscriber.Enable(user.Raids().LocationChanged,
                          [id = Note()->Id](const Ref<RaidLocation>& raid) { return raid->Id == id; });
}

void GlobalMapRaidLocationContext::OnRefresh(const UserReadGuard&) {
    Position.Set(Note()->MapPos);
    IsDestroyed.Set(Note()->Closed);
    Level.Set(Note()->Level);
    const auto type = Note()->Type();
    Name.Set(type ? LocalizedText::TextOf(type->Name) : String(""));
    LocationTypeIndex.Set(type && !type->IsAttacking() ? 1 : 0);
}

void GlobalMapRaidLocationContext::OpenMenu() {
    if (Note() && !IsDestroyed) OpenPopup(PopupType::GlobalMapRaidLocationMenuPopup, *Note(), Position);
}

void GlobalMapMonsterContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Generals().Monsters().OnChanged);
}

void GlobalMapMonsterContext::OnRefresh(const UserReadGuard&) {
    Position.Set(Note()->Position);
    IsDestroyed.Set(Note()->HpLeft <= 0);
    Level.Set(Note()->Level);
    ModelIndex.Set(Note()->Level >= 1 && Note()->Level <= 7 ? 1 : Note()->Level >= 8 && Note()->Level <= 14 ? 2 : 3);
}

void GlobalMapMonsterContext::OpenMenu() {
    if (Note() && !IsDestroyed) OpenPopup(PopupType::GlobalMapMonsterLocationMenuPopup, *Note(), Position);
}

void GlobalMapTowerLocationContext::OnRefresh(const UserReadGuard&) {
    Position.Set(Note()->MapPos);
    Name.Set(Note()->Name);
    Level.Set(Note()->Level());
    HasPlayerOwner.Set(Note()->OccupantAllianceId.has_value());
    AvatarAbr.Set(AbbreviationOf(Note()->OccupantAllianceId));
}

void GlobalMapTowerLocationContext::OpenMenu() {
    if (Note()) OpenPopup(PopupType::GlobalMapTowerMenuPopup, *Note(), Position);
}

void GlobalMapAllianceCityContext::Subscribe(const UserReadGuard& user) {
    GlobalMapLocationNoteContext::Subscribe(user);
    Subscriber.Enable(user.Alliance().OnChanged);
}

void GlobalMapAllianceCityContext::OnRefresh(const UserReadGuard& user) {
    ShowNoviceDome.Set(LocationNoteManager::IsAllianceCityUnderNoviceProtection(Note()));
    FireEnabled.Set(LocationNoteManager::IsAllianceCityInDowngradeBlockingPeriod(Note()));
    Position.Set(Note()->MapPos);
    CityName.Set(Note()->Name);
    Level.Set(Note()->Level());
    const auto owner = Note()->CityInfo ? Note()->CityInfo->AllianceId : std::nullopt;
    AvatarAbr.Set(AbbreviationOf(owner));
    IsCurrentUser.Set(owner && owner == user.Alliance().UserAllianceId());
}

void GlobalMapAllianceCityContext::OpenMenu() {
    if (Note()) OpenPopup(PopupType::GlobalMapAllianceCityMenuPopup, *Note(), Position);
}

}
