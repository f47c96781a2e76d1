/*
 * Fills the properties behind portraits and location pictures, and handles taps on them. The
 * clickable contexts keep a note, an id or a position next to the visible values, and
 * `OnAvatarClick` uses it to offer a jump to the map or to explain why there is none.
 * `AvatarExtendedContext` passes its input to one child context and then switches `AvatarType` to
 * that child. Many setters return early if their input is missing, which keeps the previous
 * picture. `AvatarContext` may be completed later, when the player's alliance arrives.
 */
#include "screens/controls/AvatarContexts.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceActivityDayHistory.h"
#include "model/alliance/AllianceNote.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/LocationCityData.h"
#include "model/config/AllianceActivityStaticData.h"
#include "model/config/StaticData.h"
#include "model/config/StaticMineData.h"
#include "model/config/StaticMonsterData.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/MonsterWrapper.h"
#include "model/heroes/UserMonstersData.h"
#include "model/map/Location.h"
#include "model/map/LocationNote.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/LocationTowerData.h"
#include "model/map/MapPos.h"
#include "model/map/MineKindId.h"
#include "model/map/RaidLocation.h"
#include "model/map/RaidLocationType.h"
#include "model/map/RaidWrapper.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/messages/UserContactWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/AllianceSettings.h"
#include "model/settings/FeatureSettings.h"
#include "screens/alliance/AllianceCityHelper.h"
#include "screens/contacts/MissingNotes.h"
#include "screens/controls/AvatarHelper.h"
#include "screens/controls/ShowMessage.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/troops/LocationsHelper.h"

namespace vantrel {

VANTREL_TYPE(AvatarContext, Context,
    FIELD(CurrentLevel), FIELD(Avatar), FIELD(AllianceEmblem), FIELD(HasAnAlliance), FIELD(ContactGroupId),
    FIELD(IsOnMap), METHOD(OnAvatarClick))
VANTREL_TYPE(LocationAvatarContext, Context,
    FIELD(Level), FIELD(AvatarIndex), FIELD(TextureName), FIELD(IsAttacking), FIELD(IsMonsterAlive),
    FIELD(LevelMineTypeIndex), METHOD(OnAvatarClick))
VANTREL_TYPE(MonsterAvatarContext, Context,
    FIELD(Level), FIELD(AvatarIndex), FIELD(HpLevel), FIELD(CurrentHealthStatus), METHOD(OnAvatarClick))
VANTREL_TYPE(TowerAvatarContext, Context,
    FIELD(Level), FIELD(AvatarIndex), FIELD(ContactGroupId), METHOD(OnAvatarClick))
VANTREL_TYPE(AllianceCityAvatarContext, Context, FIELD(Level), FIELD(AvatarIndex), METHOD(OnAvatarClick))
VANTREL_TYPE(TechnologyAvatarContext, Context, FIELD(Level), FIELD(TechId))
VANTREL_TYPE(ExternalBuildingAvatarContext, Context, FIELD(TypeId), FIELD(Level), FIELD(IsOnMap), METHOD(OnAvatarClick))
VANTREL_TYPE(AvatarExtendedContext, Context,
    FIELD(AvatarType), FIELD(ContactGroupId), FIELD(UserAvatarContext), FIELD(RaidLocationAvatarContext),
    FIELD(MonsterLocationAvatarContext), FIELD(MineLocationAvatarContext), FIELD(TowerAvatarContext),
    FIELD(AllianceCityAvatarContext), FIELD(TechnologyAvatarContext), FIELD(ExternalBuildingAvatarContext))
VANTREL_TYPE(CharacterContext, Context,
    FIELD(AnimationId), FIELD(CharacterId), FIELD(IsSelected), FIELD(IsPortraitView), FIELD(ResetCameraTrigger))
VANTREL_TYPE(AllianceActivityContext, Context, FIELD(ActivityPercent), FIELD(ActivityTypeIndex))

static int32_t GetContactGroup(const UserReadGuard& user, int64_t id, bool isLocation) {
    // The key consists of the number and the kind, so a player and a location with the same number
    // don't share a contact group.
    return static_cast<int32_t>(user.Contacts().GetContactGroup(ContactId(id, isLocation)));
}

void AvatarContext::Set(const UserReadGuard* user, const Ref<const UserNote>& note,
                        const Ref<const AllianceNote>& knownAlliance) {
    // Without a note everything stays as it was, including `_note`, so a tap still belongs to the
    // player who is visible.
    if (!note) return;
    _note = note;
    Avatar.Set(AvatarHelper::GetAvatarString(*note));
    CurrentLevel.Set(note->Level);
    IsOnMap.Set(MainSceneManager::CanGo(note));
    HasAnAlliance.Set(note->AllianceId.has_value());
    // The emblem comes from the first source that has the alliance: `knownAlliance`, then the
    // cache, then a later reply. For a player without an alliance the emblem keeps its old
    // contents, and `HasAnAlliance` is false.
    if (note->AllianceId) {
        const auto id = *note->AllianceId;
        if (const Ref<const AllianceNote> alliance = knownAlliance ? knownAlliance : AppModel::AllianceNotes()[id])
            SetAllianceAvatar(alliance);
        else
            MissingNotes::AwaitAlliance(id, [self = Weak(this), id] {
                // When the alliance arrives, this context may be gone or may show someone else.
                // The weak reference covers the first case, the comparison the second. For
                // example, if the context has switched from a player in alliance 5 to one in
                // alliance 9, the reply for 5 is ignored. The same happens after `LeadNowhere` or
                // `SetSpecial` has cleared `_note`.
                const auto context = self.Lock();
                if (context && context->_note && context->_note->AllianceId == id)
                    context->SetAllianceAvatar(AppModel::AllianceNotes()[id]);
            });
    }
    if (user) ContactGroupId.Set(GetContactGroup(*user, note->Id, /*isLocation=*/false));
}

// Call this after `Set`, because `Set` stores a note again and recomputes `IsOnMap`. The portrait
// and the level stay visible.
void AvatarContext::LeadNowhere() {
    _note = nullptr;
    IsOnMap.Set(false);
    AllianceEmblem->LeadNowhere();
}

void AvatarContext::SetAllianceAvatar(const Ref<const AllianceNote>& alliance) {
    if (alliance) AllianceEmblem->Set(alliance->Logo, alliance->Id, alliance->Name);
}

void AvatarContext::SetSpecial(const char* avatar, int32_t level) {
    _note = nullptr;
    Avatar.Set(avatar);
    CurrentLevel.Set(level);
    HasAnAlliance.Set(false);
    IsOnMap.Set(false);
}

void AvatarContext::SetVirizid() {
    SetSpecial(AvatarHelper::VirizidId, 0);
    // `SetSpecial` doesn't touch the group, so the one of a previously shown player is reset here.
    ContactGroupId.Set(0);
}
void AvatarContext::SetVozivud() { SetSpecial(AvatarHelper::VozivudId, 124); }
void AvatarContext::SetUnknown() {
    SetSpecial(AvatarHelper::UnknownId, 0);
    ContactGroupId.Set(0);
}

void AvatarContext::OnAvatarClick() { MainSceneManager::OfferToGo("controls-avatarTemplate-goToMapAlert", _note); }

/// Shows a raid location with its level. Does nothing if the raid has ended and was removed from the player's data.
void LocationAvatarContext::SetRaidLocation(const UserReadGuard& user, int64_t raidLocationId) {
    const auto raid = user.Raids().Get(raidLocationId);
    // The return comes before `_type` and `_id` change, so the old picture and the target of a tap
    // still belong together.
    if (!raid) return;
    _type = LocationType::RaidLocation;
    _id = raidLocationId;
    const auto type = raid->Type();
    Level.Set(raid->Level);
    // This must be set before `TextureName`, because the choice of the sprite below reads
    // `IsAttacking` back. A raid without a type counts as not attacking.
    IsAttacking.Set(type && type->IsAttacking());
    // Reports are often about destroyed locations, which all look the same. So show what stood there.
    TextureName.Set(RaidLocationTypeIdExtension::GetRaidLocationSpriteName(
        raid->TypeId, /*isDestroyed=*/false, raid->IsStoryLocation(), IsAttacking, type && type->IsFutureLocation()));
    AvatarIndex.Set(RaidLocationTypeIdExtension::GetSpriteId(raid->TypeId));
}

void LocationAvatarContext::SetMonsterLocation(const UserReadGuard& user, int64_t monsterId) {
    if (const auto monster = user.Generals().Monsters().Get(monsterId))
        SetMonster(monsterId, monster->Level, monster->MonsterTypeId, monster->HpLeft > 0);
}

void LocationAvatarContext::SetMonster(int64_t monsterId, int32_t level, MonsterTypeId type, bool isAlive) {
    // The id alone is ambiguous, because raids, monsters and location notes are looked up in
    // different places. `_type` tells `OnAvatarClick` where to look, so both must change together.
    _type = LocationType::MonsterLocation;
    _id = monsterId;
    Level.Set(level);
    IsMonsterAlive.Set(isAlive);
    AvatarIndex.Set(type);
    IsAttacking.Set(true);
}

/// Shows a mine. Does nothing if the location isn't a mine. If the mine contains an artifact instead of a resource,
/// keeps the previous picture.
void LocationAvatarContext::Set(int64_t locationNoteId) {
    const auto note = AppModel::LocationNotes()[locationNoteId];
    if (!note || !note->IsMine()) return;
    _type = LocationType::LocationNote;
    _id = locationNoteId;
    const auto type = StaticData::Current()->MineData->GetMineType(note->MineInfo->TypeId);
    // `_type` and `_id` are already set here, so a tap on a mine with an artifact leads to that
    // mine.
    if (!type->ResourceType) return;
    const auto kind = static_cast<int32_t>(type->Kind());
    // For mines the level is only part of this text, and `Level` isn't set. Kind 2 with level 3
    // becomes "2_2".
    LevelMineTypeIndex.Set(LocationsHelper::GetMineLevelTypeIndex(kind, type->Level));
    AvatarIndex.Set(kind);
    IsAttacking.Set(false);
}

/// Offers to show the location on the map. If the location doesn't exist any more, tells the player.
void LocationAvatarContext::OnAvatarClick() {
    // The location is looked up again at the time of the tap, because it may have changed since it
    // was shown. Before the first setter call, `_type` is `RaidLocation` and `_id` is 0, so the
    // lookup goes to the raids.
    if (_type == LocationType::RaidLocation) {
        const auto raid = AppModel::ReadUser().Raids().Get(_id);
        if (!raid || raid->Closed) return ShowMessage("controls-reportItem-raidLocationIsClosedAlert");
        MainSceneManager::OfferToGo("controls-raidLocationAvatarTemplate-goToMapAlert", MapPosStruct(raid->MapPos));
    } else if (_type == LocationType::MonsterLocation) {
        const auto monster = AppModel::ReadUser().Generals().Monsters().Get(_id);
        if (!monster || monster->HpLeft <= 0) return ShowMessage("controls-reportItem-monsterLocationIsClosedAlert");
        MainSceneManager::OfferToGo("controls-monsterLocationAvatarTemplate-goToMapAlert",
                                    MapPosStruct(monster->Position));
    } else {
        const auto note = AppModel::LocationNotes()[_id];
        if (!note || !note->MapPos) return ShowMessage("controls-reportItem-raidLocationIsClosedAlert");
        // The note of an expired mine can still be in the cache with its position, so finding it
        // isn't enough. Ordinary mines skip this check.
        if (note->IsDynamicMine() && note->IsExpiredDynamicMine())
            return ShowMessage("controls-dynamicMineLocationAvatarTemplate-expiredLocation");
        MainSceneManager::OfferToGo(note->IsDynamicMine() ? "controls-dynamicMineLocationAvatarTemplate-goToMapAlert"
                                                          : "controls-mineLocationAvatarTemplate-goToMapAlert",
                                    MapPosStruct(note->MapPos));
    }
}

void MonsterAvatarContext::Set(const Ref<UserMonster>& monster) {
    if (monster) Set(monster->Id, monster->Level, monster->HpLeft, monster->MonsterTypeId);
}

/// Shows a monster with its remaining health in percent.
void MonsterAvatarContext::Set(int64_t monsterId, int32_t level, double hpLeft, MonsterTypeId type) {
    _monsterId = monsterId;
    Level.Set(level);
    AvatarIndex.Set(type);
    const auto info = StaticData::Current()->MonsterData->GetLevelInfo(level);
    // The cast drops the fraction: 4999 of 5000 hit points are 99.98 percent and become 99, so a
    // slightly hurt monster isn't shown as unharmed. Likewise 49.9 percent becomes 49 and counts
    // as `NearlyDead`, while exactly 50 is `Wounded`. If there is no static data for the level,
    // the health is shown as 0.
    HpLevel.Set(info ? static_cast<int32_t>(hpLeft / info->MonsterHitPoints * 100) : 0);
    enum HealthStatus { Unharmed, Wounded, NearlyDead };
    if (HpLevel == 100)
        CurrentHealthStatus.Set(Unharmed);
    else
        CurrentHealthStatus.Set(HpLevel < 50 ? NearlyDead : Wounded);
}

void MonsterAvatarContext::OnAvatarClick() {
    const auto monster = AppModel::ReadUser().Generals().Monsters().Get(_monsterId);
    if (!monster || monster->HpLeft <= 0) return ShowMessage("controls-monsterAvatarTemplate-deadMonster");
    MainSceneManager::OfferToGo("controls-monsterAvatarTemplate-goToMapAlert", MapPosStruct(monster->Position));
}

void TowerAvatarContext::Set(const UserReadGuard& user, const Ref<const LocationNote>& tower) {
    if (tower && tower->TowerInfo) Show(user, tower->Id, tower->TowerInfo->Level, tower->MapPos);
}

void TowerAvatarContext::Set(const UserReadGuard& user, const Ref<Location>& tower) {
    if (tower && tower->GameData && tower->GameData->TowerData)
        Show(user, tower->Id, tower->GameData->TowerData->Level, tower->GameData->MapPos);
}

void TowerAvatarContext::Show(const UserReadGuard& user, int64_t id, int32_t level, const Ref<const MapPos>& pos) {
    _pos = pos;
    // Levels count from 1 and pictures from 0, so a tower of level 1 gets picture 0.
    AvatarIndex.Set(level - 1);
    Level.Set(level);
    ContactGroupId.Set(GetContactGroup(user, id, /*isLocation=*/true));
}

void TowerAvatarContext::OnAvatarClick() {
    if (_pos) MainSceneManager::OfferToGo("controls-towerAvatarTemplate-goToMapAlert", MapPosStruct(_pos));
}

void AllianceCityAvatarContext::Set(const UserReadGuard& user, const Ref<const LocationNote>& city) {
    if (!city || !city->IsCity() || !StaticData::Current()->AllianceCityData) return;
    _note = city;
    AvatarIndex.Set(AllianceCityHelper::GetCityStateIndex(user, city));
    Level.Set(city->CityInfo->Level);
}

void AllianceCityAvatarContext::OnAvatarClick() {
    if (!_note) return;
    // This check comes before the offer, so a city whose alliance was deleted gives a message even
    // if its note still has a position.
    if (_note->Finalized) return ShowMessage("controls-allianceCityAvatarTemplate-goToMap-warning-allianceDeleted");
    MainSceneManager::OfferToGo("controls-allianceCityAvatarTemplate-goToMapAlert", MapPosStruct(_note->MapPos));
}

void TechnologyAvatarContext::Set(int32_t techId, int32_t techLevel) {
    TechId.Set(techId);
    Level.Set(techLevel);
}

void ExternalBuildingAvatarContext::Set(int32_t typeId, int32_t level, int64_t ownerId) {
    TypeId.Set(typeId);
    Level.Set(level);
    _owner = AppModel::UserNotes()[ownerId];
    IsOnMap.Set(MainSceneManager::CanGo(_owner));
}

void ExternalBuildingAvatarContext::OnAvatarClick() {
    MainSceneManager::OfferToGo("controls-externalBuildingAvatarTemplate-goToMapAlert", _owner);
}

void AvatarExtendedContext::Set(const UserReadGuard& user, const Ref<const UserNote>& note) {
    // The child is filled first and `AvatarType` switches afterwards, so the template doesn't show
    // the child's old contents in between. The setters below keep this order. A player's contact
    // group is in `UserAvatarContext`, while the `ContactGroupId` of this context is set only for
    // locations.
    UserAvatarContext->Set(user, note);
    Show(AvatarTypes::UserAvatar);
}

/// Shows a mine, the city of an alliance or a tower.
void AvatarExtendedContext::Set(const UserReadGuard& user, const Ref<const LocationNote>& note) {
    if (!note) return;
    if (note->IsMine()) {
        MineLocationAvatarContext->Set(note->Id);
        Show(note->IsDynamicMine() ? AvatarTypes::DynamicMine : AvatarTypes::MineLocation);
    } else if (note->IsCity()) {
        AllianceCityAvatarContext->Set(user, note);
        Show(AvatarTypes::AllianceCity);
    } else {
        // Whatever is neither a mine nor a city ends up here and is treated as a tower.
        TowerAvatarContext->Set(user, note);
        Show(AvatarTypes::TowerLocation);
    }
    ContactGroupId.Set(GetContactGroup(user, note->Id, /*isLocation=*/true));
}

void AvatarExtendedContext::SetRaidLocation(const UserReadGuard& user, int64_t raidLocationId) {
    RaidLocationAvatarContext->SetRaidLocation(user, raidLocationId);
    Show(AvatarTypes::RaidLocation);
}

void AvatarExtendedContext::SetMonsterLocation(const UserReadGuard& user, int64_t monsterId) {
    MonsterLocationAvatarContext->SetMonsterLocation(user, monsterId);
    Show(AvatarTypes::MonsterLocation);
}

void AvatarExtendedContext::SetMonster(int64_t monsterId, int32_t level, MonsterTypeId type, bool isAlive) {
    MonsterLocationAvatarContext->SetMonster(monsterId, level, type, isAlive);
    Show(AvatarTypes::MonsterLocation);
}

void AvatarExtendedContext::Set(int32_t buildingTypeId, int32_t level, int64_t ownerId) {
    ExternalBuildingAvatarContext->Set(buildingTypeId, level, ownerId);
    Show(AvatarTypes::ExternalBuilding);
}

void AvatarExtendedContext::SetTechnology(int32_t techId, int32_t techLevel) {
    TechnologyAvatarContext->Set(techId, techLevel);
    Show(AvatarTypes::Technology);
}

void AvatarExtendedContext::SetVirizid() {
    UserAvatarContext->SetVirizid();
    Show(AvatarTypes::UserAvatar);
}

void AvatarExtendedContext::SetUnknown() {
    UserAvatarContext->SetUnknown();
    // The placeholder uses the same child as players and raiders, but has its own type, so the
    // template can tell it apart.
    Show(AvatarTypes::UnknownUserAvatar);
}

void CharacterContext::Set(int32_t characterId, bool isPortraitView) {
    CharacterId.Set(characterId);
    IsPortraitView.Set(isPortraitView);
    AnimationId.Set(1);
    // This flips with each call, so it changes even if the same character is set again. Two calls
    // in a row bring back the old value.
    IsSelected.Set(!IsSelected);
}

void AllianceActivityContext::Set(const AllianceActivityDayHistory& day) {
    // `Show` reads the bonus only while it runs and doesn't store it, so a plain pointer is
    // enough.
    Show(day.ActivityPercent, StaticData::Current()->AllianceActivity->GetBonusInfo(day).Get());
}
void AllianceActivityContext::Set(const AllianceActivityBonusInfo& bonus) {
    // No real alliance is involved here. The bonus is shown as if an alliance had exactly the
    // activity that it requires.
    Show(bonus.RequiredActivityPercent, &bonus);
}

/// Shows how active an alliance is in percent, and which bonus it gets for this. `bonus` is null if it gets none. If
/// the activity stays very low, the server deletes the alliance, so the alliance is shown as in danger.
void AllianceActivityContext::Show(int32_t percent, const AllianceActivityBonusInfo* bonus) {
    // There are several bonuses for each size of alliance. The lowest bonus requires the least activity and has the
    // index `FirstBonus`. The next one has the index `FirstBonus + 1`, and so on.
    enum TypeIndex { InDanger, WithoutBonus, FirstBonus };
    ActivityPercent.Set(percent);
    // This check comes first, so an alliance in danger is shown as such even if a bonus was found.
    // With a limit of 10, an activity of 9 percent is in danger and 10 is not.
    if (percent < Features()->AllianceActivity->ActivationShutdownPercent) return void(ActivityTypeIndex.Set(InDanger));
    if (!bonus) return void(ActivityTypeIndex.Set(WithoutBonus));
    const auto isLowerBonus = [&](const auto& other) {
        return other->RequiredAllianceSize == bonus->RequiredAllianceSize &&
               other->RequiredActivityPercent < bonus->RequiredActivityPercent;
    };
    // The bonuses needn't be sorted, because the lower ones are counted. If the bonuses for one
    // size require 30, 50 and 80 percent, the one for 50 has one bonus below it and gets 2 + 1 =
    // 3. Bonuses for other sizes don't count.
    ActivityTypeIndex.Set(FirstBonus + StaticData::Current()->AllianceActivity->BonusInfos.Count(isLowerBonus));
}

}
