#include "screens/scene/map/GlobalMapItemContexts.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceNote.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/army/Unit.h"
#include "model/army/UnitStates.h"
#include "model/army/UnitWrapper.h"
#include "model/config/StaticData.h"
#include "model/config/StaticMineData.h"
#include "model/config/StaticMonsterData.h"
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
#include "model/market/VipSupportWrapper.h"
#include "model/market/VipWrapper.h"
#include "model/messages/KnownUserWrapper.h"
#include "model/messages/KnownUsersData.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"
#include "net/ServerTimeManager.h"
#include "screens/alliance/AllianceCityHelper.h"
#include "screens/contacts/MissingNotes.h"
#include "screens/controls/AvatarHelper.h"
#include "screens/controls/FollowNote.h"
#include "screens/controls/UserNoteContext.h"
#include "screens/forms/PlayerStates.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/scene/map/GlobalMapSectorsHelper.h"
#include "screens/troops/LocationsHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/LocalizedText.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(GlobalMapItemContext, RefreshableContext, METHOD(OpenMenu))
VANTREL_TYPE(GlobalMapSectorContext, GlobalMapItemContext,
    FIELD(SectorName), FIELD(FlagCode), FIELD(Level), FIELD(IsInAlliance), FIELD(ShowNoviceDome), FIELD(FireEnabled),
    FIELD(MissileFireEnabled), FIELD(SectorLook), FIELD(SectorOwnerTypeId), FIELD(Relation),
    FIELD(SectorTeleportationStateId), FIELD(Shield), FIELD(ShieldIcon), FIELD(HasVIP), FIELD(VIPLevel),
    FIELD(HasVipPanelSectorName), FIELD(ShowNotesIcon), FIELD(NotesTypeId), METHOD(OnOpenNotes))
VANTREL_TYPE(GlobalMapLocationContext, GlobalMapItemContext,
    FIELD(Name), FIELD(Level), FIELD(MineTypeIndex), FIELD(IsDynamicMine), FIELD(Relation))
VANTREL_TYPE(GlobalMapRaidLocationContext, GlobalMapItemContext,
    FIELD(Name), FIELD(Level), FIELD(IsDestroyed), FIELD(IsFalling), FIELD(TextureName), FIELD(Troops))
VANTREL_TYPE(GlobalMapMonsterContext, GlobalMapItemContext, FIELD(Name), FIELD(Level), FIELD(Type), FIELD(IsDestroyed))
VANTREL_TYPE(GlobalMapTowerLocationContext, GlobalMapItemContext, FIELD(Name), FIELD(Level),
             FIELD(Relation), FIELD(AllianceEmblem), FIELD(ShowAllianceLogo), FIELD(AvatarAbr))
VANTREL_TYPE(GlobalMapAllianceCityContext, GlobalMapItemContext,
    FIELD(CityName), FIELD(ShortName), FIELD(Level), FIELD(Relation), FIELD(AllianceEmblem), FIELD(ShowAllianceLogo),
    FIELD(AvatarAbr), FIELD(GlobalMapImageProperty), FIELD(ShowNoviceDome), FIELD(FireEnabled))

void GlobalMapItemContext::OpenPopup(PopupType type, const Ref<const Object>& shown) {
    AppViewModel::Popups()->Open(type, Ref(const_cast<Object*>(shown.Get())));
    MainSceneManager::Map().Approached.Raise(Position);
}

/// Returns whether a base belongs to the player, an ally or an enemy. Returns `None` for all others, and for places
/// without an active player.
static MapRelation RelationOf(const UserReadGuard& user, const Ref<const UserNote>& note) {
    if (!note || note->IsInactiveFreeOrLocked()) return MapRelation::None;
    switch (UserNoteManager::GetUserNoteStatus(user, note)) {
    case UserNoteStatus::ThisUser: return MapRelation::Own;
    case UserNoteStatus::Ally:
    case UserNoteStatus::Helper:
    case UserNoteStatus::Friend: return MapRelation::Ally;
    case UserNoteStatus::Enemy: return MapRelation::Enemy;
    default: return MapRelation::None;
    }
}

/// Returns the relation to the alliance that holds a tower or city. The player's own alliance counts as an ally, and
/// all others are enemies. `allianceId` is empty if nobody holds the place.
static MapRelation RelationOf(const UserReadGuard& user, std::optional<int64_t> allianceId) {
    if (!allianceId) return MapRelation::None;
    return allianceId == user.Alliance().UserAllianceId() ? MapRelation::Ally : MapRelation::Enemy;
}

// Bases.

/// Returns true if another player's base is shown with a dome. The dome protects beginners from attacks by experienced
/// players. Allies have no dome, because they aren't attacked anyway. Beginners whom this player has attacked before
/// have no dome either, because this player can attack them again.
static bool ShowsNoviceProtection(const UserReadGuard& user, const Ref<const UserNote>& note) {
    const auto status = UserNoteManager::GetUserNoteStatus(user, note);
    return status != UserNoteStatus::Ally && status != UserNoteStatus::Enemy &&
           UserNoteManager::IsUserUnderNoviceProtection(note);
}

Ref<const UserNote> GlobalMapSectorContext::Find() const { return AppModel::UserNotes()[Note()->Id]; }

/// Subscribes to changes of the base. For the player's own base, also subscribes to the player's own state, because the
/// public data of this base can be outdated.
void GlobalMapSectorContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Map().OnChangingToMapPos);  // the player's base may be moving to this place
    if (!Note()) return;
    FollowNote(Subscriber, AppModel::UserNotes(), Note()->Id);
    Subscriber.Enable(user.KnownUsers().OnFavoriteUsersChanged);  // the player's own notes about other players
    if (Note()->Id != AppModel::UserId()) return;
    Subscriber.Enable(user.Experience().OnChanged);
    Subscriber.Enable(user.Sector().OnSkinChanged);
    Subscriber.Enable(user.Sector().OnUserInfoChanged);
    Subscriber.Enable(user.Effect().OnEffectsChanged);
}

/// Shows a player's base on the map: its name, level, look and state. For the player's own base, uses the player's own
/// state, which is always up to date. For all other bases, uses the public data.
void GlobalMapSectorContext::OnRefresh(const UserReadGuard& user) {
    const auto& note = Note();
    const bool isOwn = note->Id == AppModel::UserId();
    const auto owner = GlobalMapSectorsHelper::GetSectorOwnerType(note).value_or(SectorOwnerType::ForeignUser);
    Position.Set(note->MapPos);
    SectorOwnerTypeId.Set(owner);
    SectorTeleportationStateId.Set(GlobalMapSectorsHelper::GetSectorTeleportationStateId(user, note));
    // Nobody lives in a landing zone. The player can move their base there.
    if (owner == SectorOwnerType::LandingZone)
        SectorName.SetLocalizedValue("popups-globalMapTeleport-portalName");
    else
        SectorName.Set(note->SectorName);
    Level.Set(isOwn ? user.Experience().Level() : note->Level);
    const auto country = isOwn ? user.Sector().CountryCode() : note->CountryCode;
    // Without a list of countries, the game shows no flags.
    const bool hasFlag = !country.IsNull() && StaticData::Current()->CountryInfosData;
    FlagCode.Set(hasFlag ? country : String(""));
    const auto relation = RelationOf(user, note);
    Relation.Set(relation);
    const int32_t skin = GlobalMapSectorsHelper::GetSectorFullSkinId(user, note);
    SectorLook.SetFormat("{0}{1}", skin, relation == MapRelation::Own ? String("") : vantrel::ToString(relation));
    const bool isActive = note->IsActiveOrMovingOnMap();
    IsInAlliance.Set(note->AllianceId && isActive);
    ShowNoviceDome.Set(isActive &&
                       (isOwn ? user.Experience().IsUserUnderNoviceProtection() : ShowsNoviceProtection(user, note)));
    ShowFires(user);
    ShowShield(user);
    ShowVip(user);
    ShowNote(user);
}

/// Shows fire at a base that was robbed or hit by missiles a short time ago.
void GlobalMapSectorContext::ShowFires(const UserReadGuard& user) {
    const auto features = Features();
    const auto burns = [now = AppModel::ServerTime().UtcNow(), isActive = Note()->IsActiveOrMovingOnMap()](
                           std::optional<DateTime> since, int32_t minutes) {
        return since && isActive && (now - *since).TotalMinutes() <= minutes;
    };
    FireEnabled.Set(burns(Note()->LastSectorRobberyDate, features->MapFireTimeMinutes));
    MissileFireEnabled.Set(burns(Note()->LastMissileStrikeDate, features->MapFireMissileTimeMinutes));
    // The fire goes out after some time, so check again later.
    if (FireEnabled || MissileFireEnabled)
        Subscriber.EnableOnNormalized(user);
    else
        Subscriber.DisableOnNormalized();
}

/// Shows the shield that protects a base against attacks or only against scouts.
void GlobalMapSectorContext::ShowShield(const UserReadGuard& user) {
    const auto has = [&, now = AppModel::ServerTime().UtcNow()](EffectTypeId type) {
        return Note()->Id == AppModel::UserId() ? user.Effect().IsActiveEffectForCurrentUser(type)
                                                : Note()->HasEffect(type, now);
    };
    const bool isFull = has(EffectTypeId::UserFullProtection);
    Shield.Set(isFull || has(EffectTypeId::UserProtectionIntelligence));
    constexpr int32_t AttackShieldIcon = 0, ScoutShieldIcon = 1;
    ShieldIcon.Set(isFull ? AttackShieldIcon : ScoutShieldIcon);
}

/// Shows the VIP level of the base's owner while the VIP status is active. Highlights the owner's name if this is one
/// of the owner's VIP bonuses.
void GlobalMapSectorContext::ShowVip(const UserReadGuard& user) {
    const bool isOwn = Note()->Id == AppModel::UserId();
    HasVIP.Set(Features()->Vip->IsEnabled(user) && !Note()->IsInactiveFreeOrLocked() &&
               (isOwn ? user.Vip().ActiveState() != nullptr : Note()->ActiveVipLevel.has_value()));
    if (HasVIP) VIPLevel.Set(isOwn ? user.Vip().VipLevel() : *Note()->ActiveVipLevel);
    HasVipPanelSectorName.Set(
        (isOwn ? user.VipSupport().HasVipSectorNamePanel() : Note()->HasVipPanelSectorName).value_or(false));
}

void GlobalMapSectorContext::ShowNote(const UserReadGuard& user) {
    const auto noted = Note()->IsInactiveFreeOrLocked() ? nullptr : user.KnownUsers().GetFavoriteUser(Note()->Id);
    const int32_t icon = noted ? AvatarHelper::GetFavoriteUserIconTypeId(noted->TypeId) : -1;
    ShowNotesIcon.Set(icon != -1);
    if (icon != -1) NotesTypeId.Set(icon);
}

void GlobalMapSectorContext::OnOpenNotes() {
    const auto state = New<ContactsNoteState>();
    state->UserNote = New<UserNoteContext>();
    state->UserNote->Set(Note());
    state->UserNote->SectorName.Set(SectorName.Value());
    AppViewModel::Alerts()->Open(state);
}

/// Enters the player's own base. For other bases and free places, opens a menu.
void GlobalMapSectorContext::OpenMenu() {
    if (!Note()) return;
    if (Note()->Id == AppModel::UserId()) return Service<MainSceneManager>()->OpenSector();
    OpenPopup(
        Note()->IsInactiveFreeOrLocked() ? PopupType::GlobalMapTeleportPopup : PopupType::GlobalMapSectorMenuPopup,
        Note());
}

// Locations.

Ref<const LocationNote> GlobalMapLocationNoteContext::Find() const { return AppModel::LocationNotes()[Note()->Id]; }

void GlobalMapLocationNoteContext::Subscribe(const UserReadGuard&) {
    if (Note()) FollowNote(Subscriber, AppModel::LocationNotes(), Note()->Id);
}

/// Shows a mine on the map. A mine that exists only for a limited time has no name of its own, so the name of its type
/// is shown.
void GlobalMapLocationContext::OnRefresh(const UserReadGuard& user) {
    const auto& note = Note();
    Position.Set(note->MapPos);
    IsDynamicMine.Set(note->IsDynamicMine());
    Relation.Set(note->OccupantUserId ? RelationOf(user, AppModel::UserNotes()[*note->OccupantUserId])
                                      : MapRelation::None);
    const auto type = StaticData::Current()->MineData->GetMineType(note->MineInfo->TypeId);
    Name.Set(IsDynamicMine ? LocalizedText::TextOf(type->TypeName) : note->Name);
    Level.Set(type->Level);
    // Mines with biochips have a different picture for each level. `Biochips` is the last kind, so the next numbers are
    // free for the pictures of higher levels.
    MineTypeIndex.Set(static_cast<int32_t>(type->Kind()) +
                      (type->Kind() == MineKindId::Biochips ? type->Level - 1 : 0));
}

void GlobalMapLocationContext::OpenMenu() {
    if (!Note() || (Note()->IsDynamicMine() && Note()->IsExpiredDynamicMine())) return;
    OpenPopup(
        Note()->IsDynamicMine() ? PopupType::GlobalMapDynamicLocationMenuPopup : PopupType::GlobalMapLocationMenuPopup,
        Note());
}

/// Refreshes the raid location when it changes, and when any march changes, because troops may be on their way to it.
void GlobalMapRaidLocationContext::Subscribe(const UserReadGuard& user) {
    if (Note())
        Subscriber.Enable(user.Raids().LocationChanged,
                          [id = Note()->Id](const Ref<RaidLocation>& raid) { return raid->Id == id; });
    Subscriber.Enable(user.Units().OnChanged);
    Subscriber.Enable(user.Units().OnUnitAdded);
    Subscriber.Enable(user.Units().OnUnitRemoved);
    Subscriber.Enable(user.Units().OnUnitStateChanged);
}

/// Shows a raid location on the map. If the player's troops are on their way to it, also shows the time until the first
/// of them arrive. `Closed` means that the player has defeated the location. If this happens while the map shows the
/// location, the player sees how it falls.
void GlobalMapRaidLocationContext::OnRefresh(const UserReadGuard& user) {
    Position.Set(Note()->MapPos);
    const auto now = user.Normalization().Time();
    const bool wasShown = std::exchange(_shownId, Note()->Id) == Note()->Id;
    if (!wasShown)
        _fallEnd = {};
    else if (Note()->Closed && !IsDestroyed)
        _fallEnd = now.AddSeconds(2);  // the animation takes one second, and `now` can be up to one second behind
    IsFalling.Set(now < _fallEnd);
    IsDestroyed.Set(Note()->Closed);
    Level.Set(Note()->Level);
    const auto type = Note()->Type();
    Name.Set(type ? LocalizedText::TextOf(type->Name) : String(""));
    TextureName.Set(RaidLocationTypeIdExtension::GetRaidLocationSpriteName(*Note()));
    const auto firstToArrive = user.Units().Get().Where([id = Note()->Id](const Ref<Unit>& unit) {
        // In spite of its name, `TargetUserId` is the id of the raid location here.
        return unit->TargetTypeId == MapObjectTypeId::RaidLocation && unit->TargetUserId == id &&
               unit->StateMovingForward;
    }).FindMin([](const Ref<Unit>& unit) { return unit->StateMovingForward->ArrivalTime; });
    if (firstToArrive) {
        const auto remainingTime = std::max(firstToArrive->StateMovingForward->ArrivalTime - now, TimeSpan());
        Troops.Set(FormatHelper::GetDateTimeString(remainingTime, DateFormatModes::Short));
    } else {
        Troops.Set("");
    }
    if (firstToArrive || IsFalling)
        Subscriber.EnableOnNormalized(user);
    else
        Subscriber.DisableOnNormalized();
}

void GlobalMapRaidLocationContext::OnDisabled() {
    _shownId = 0;
    IsFalling.Set(false);
}

void GlobalMapRaidLocationContext::OpenMenu() {
    if (Note() && !IsDestroyed) OpenPopup(PopupType::GlobalMapRaidLocationMenuPopup, Note());
}

void GlobalMapMonsterContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Generals().Monsters().OnChanged);
}

void GlobalMapMonsterContext::OnRefresh(const UserReadGuard&) {
    Position.Set(Note()->Position);
    IsDestroyed.Set(Note()->HpLeft <= 0);
    Level.Set(Note()->Level);
    Type.Set(Note()->MonsterTypeId);
    const auto& types = StaticData::Current()->MonsterData->MonsterTypes;
    const auto* type = types ? types.Find(Type) : nullptr;
    Name.Set(type ? LocalizedText::TextOf((*type)->MonsterName) : String(""));
}

void GlobalMapMonsterContext::OpenMenu() {
    if (Note() && !IsDestroyed) OpenPopup(PopupType::GlobalMapMonsterLocationMenuPopup, Note());
}

/// Shows the emblem and the short name of the alliance that holds this place. If the alliance's public data isn't
/// loaded yet, requests the data and refreshes this item afterwards. `allianceId` is empty if nobody holds the place.
void GlobalMapHeldLocationContext::ShowHolder(const UserReadGuard& user, std::optional<int64_t> allianceId) {
    Relation.Set(RelationOf(user, allianceId));
    const auto note = allianceId ? AppModel::AllianceNotes()[*allianceId] : nullptr;
    ShowAllianceLogo.Set(note != nullptr);
    AvatarAbr.SetFormat("{0:[*]}", note ? note->ShortName : String());  // for example "[ABC]", or "" without a name
    if (note)
        AllianceEmblem->Set(note->Logo, note->Id, note->Name);
    else if (allianceId)
        MissingNotes::AwaitAlliance(*allianceId, [self = Weak(this)] {
            if (const auto item = self.Lock()) item->MarkAsDirty();
        });
}

void GlobalMapTowerLocationContext::OnRefresh(const UserReadGuard& user) {
    Position.Set(Note()->MapPos);
    Name.Set(Note()->Name);
    Level.Set(Note()->Level());
    ShowHolder(user, Note()->OccupantAllianceId);
}

void GlobalMapTowerLocationContext::OpenMenu() {
    if (Note()) OpenPopup(PopupType::GlobalMapTowerMenuPopup, Note());
}

void GlobalMapAllianceCityContext::Subscribe(const UserReadGuard& user) {
    GlobalMapLocationNoteContext::Subscribe(user);
    Subscriber.Enable(user.Alliance().OnChanged);
    Subscriber.Enable(user.Alliance().City().OnChanged);
}

/// Shows an alliance's city on the map, with its level, its emblem and its state.
void GlobalMapAllianceCityContext::OnRefresh(const UserReadGuard& user) {
    ShowNoviceDome.Set(LocationNoteManager::IsAllianceCityUnderNoviceProtection(Note()));
    // The city burns for some hours after it has lost a level. It can't lose another one in this time.
    FireEnabled.Set(LocationNoteManager::IsAllianceCityInDowngradeBlockingPeriod(Note()));
    Position.Set(Note()->MapPos);
    CityName.Set(Note()->Name);
    Level.Set(Note()->Level());
    ShowHolder(user, Note()->CityInfo ? Note()->CityInfo->AllianceId : std::nullopt);
    // `AvatarAbr` is the short name of the alliance, for example "[ABC]".
    ShortName.Set(String::IsNullOrEmpty(AvatarAbr) ? CityName.Value() : AvatarAbr.Value());
    if (Note()->CityInfo) GlobalMapImageProperty.Set(AllianceCityHelper::GetCityStateIndex(user, Note()));
}

void GlobalMapAllianceCityContext::OpenMenu() {
    if (Note()) OpenPopup(PopupType::GlobalMapAllianceCityMenuPopup, Note());
}

}
