#pragma once

#include "screens/controls/AllianceEmblemContext.h"

namespace vantrel {

class AllianceActivityBonusInfo;
class AllianceActivityDayHistory;
class AllianceNote;
class Location;
class LocationNote;
class MapPos;
class UserMonster;
class UserNote;
class UserReadGuard;
enum class MonsterTypeId : int32_t;

/// Shows a player's portrait with the player's level and alliance emblem. A tap on the portrait offers to show the
/// player's base on the map.
class AvatarContext : public Context {
    VANTREL_OBJECT(AvatarContext)
public:
    IntProperty CurrentLevel;
    StringProperty Avatar;
    Child<AllianceEmblemContext> AllianceEmblem;
    BoolProperty HasAnAlliance;
    IntProperty ContactGroupId;
    /// True if a tap on the portrait can show the player's base on the map.
    BoolProperty IsOnMap;

    /// Shows the player in `note`. `user` is null if nobody is signed in. If `knownAlliance` is null, the player's
    /// alliance is looked up in the cache, and requested from the server if necessary.
    void Set(const UserReadGuard* user, const Ref<const UserNote>& note,
             const Ref<const AllianceNote>& knownAlliance = nullptr);
    void Set(const UserReadGuard& user, const Ref<const UserNote>& note) { Set(&user, note); }
    /// Disables taps on the portrait and on the emblem. Use this for players who aren't on the map of this game world.
    void LeadNowhere();
    void SetAllianceAvatar(const Ref<const AllianceNote>& alliance);
    // The next three functions show a special picture instead of a player's portrait. `SetVirizid` shows the raiders,
    // who are enemies controlled by the game. `SetVozivud` shows another character of the game. `SetUnknown` shows a
    // placeholder for an unknown player.
    void SetVirizid();
    void SetVozivud();
    void SetUnknown();

    void OnAvatarClick();

private:
    void SetSpecial(const char* avatar, int32_t level);

    Ref<const UserNote> _note;
};

/// Shows a picture of a raid location, a mine or a monster's lair.
class LocationAvatarContext : public Context {
    VANTREL_OBJECT(LocationAvatarContext)
public:
    IntProperty Level, AvatarIndex;
    StringProperty TextureName;
    BoolProperty IsAttacking, IsMonsterAlive;
    /// The kind and the level of a mine. The level counts from 0, so "2_0" is a mine of kind 2 with level 1.
    StringProperty LevelMineTypeIndex;

    void SetRaidLocation(const UserReadGuard& user, int64_t raidLocationId);
    void SetMonsterLocation(const UserReadGuard& user, int64_t monsterId);
    void SetMonster(int64_t monsterId, int32_t level, MonsterTypeId type, bool isAlive);
    void Set(int64_t locationNoteId);
    void OnAvatarClick();

private:
    enum class LocationType : uint8_t { RaidLocation, LocationNote, MonsterLocation };
    LocationType _type = LocationType::RaidLocation;
    int64_t _id = 0;
};

class MonsterAvatarContext : public Context {
    VANTREL_OBJECT(MonsterAvatarContext)
public:
    IntProperty Level, AvatarIndex;
    /// Remaining health in percent.
    IntProperty HpLevel;
    /// 0: unhurt, 1: hurt, 2: less than half of the health is left.
    IntProperty CurrentHealthStatus;

    void Set(const Ref<UserMonster>& monster);
    void Set(int64_t monsterId, int32_t level, double hpLeft, MonsterTypeId type);
    void OnAvatarClick();

private:
    int64_t _monsterId = 0;
};

class TowerAvatarContext : public Context {
    VANTREL_OBJECT(TowerAvatarContext)
public:
    IntProperty Level, AvatarIndex, ContactGroupId;

    void Set(const UserReadGuard& user, const Ref<const LocationNote>& tower);
    /// Shows a tower that belongs to the player's alliance.
    void Set(const UserReadGuard& user, const Ref<Location>& tower);
    void OnAvatarClick();

private:
    void Show(const UserReadGuard& user, int64_t id, int32_t level, const Ref<const MapPos>& pos);
    Ref<const MapPos> _pos;
};

class AllianceCityAvatarContext : public Context {
    VANTREL_OBJECT(AllianceCityAvatarContext)
public:
    IntProperty Level, AvatarIndex;

    void Set(const UserReadGuard& user, const Ref<const LocationNote>& city);
    void OnAvatarClick();

private:
    Ref<const LocationNote> _note;
};

class TechnologyAvatarContext : public Context {
    VANTREL_OBJECT(TechnologyAvatarContext)
    IntProperty Level, TechId;

    void Set(int32_t techId, int32_t techLevel);
};

class ExternalBuildingAvatarContext : public Context {
    VANTREL_OBJECT(ExternalBuildingAvatarContext)
public:
    IntProperty TypeId, Level;
    /// True if a tap on the building offers to show the base of its owner on the map. False if the player owns the
    /// building, or if the owner's base isn't on the map.
    BoolProperty IsOnMap;

    void Set(int32_t typeId, int32_t level, int64_t ownerId);
    void OnAvatarClick();

private:
    Ref<const UserNote> _owner;
};

/// Shows the picture of anything that can appear in a report, for example a player, a mine or a tower. `AvatarType`
/// tells the template which of the child contexts to show.
class AvatarExtendedContext : public Context {
    VANTREL_OBJECT(AvatarExtendedContext)
public:
    VANTREL_NESTED_ENUM(AvatarTypes, int32_t, UserAvatar = 0, RaidLocation = 1, MineLocation = 2, TowerLocation = 3,
                        DynamicMine = 4, AllianceCity = 5, Technology = 6, ExternalBuilding = 7, UnknownUserAvatar = 8,
                        MonsterLocation = 9)
    IntProperty AvatarType;
    IntProperty ContactGroupId;
    Child<AvatarContext> UserAvatarContext;
    Child<LocationAvatarContext> RaidLocationAvatarContext, MonsterLocationAvatarContext, MineLocationAvatarContext;
    Child<vantrel::TowerAvatarContext> TowerAvatarContext;
    Child<vantrel::AllianceCityAvatarContext> AllianceCityAvatarContext;
    Child<vantrel::TechnologyAvatarContext> TechnologyAvatarContext;
    Child<vantrel::ExternalBuildingAvatarContext> ExternalBuildingAvatarContext;

    void Set(const UserReadGuard& user, const Ref<const UserNote>& note);
    void Set(const UserReadGuard& user, const Ref<const LocationNote>& note);
    void SetRaidLocation(const UserReadGuard& user, int64_t raidLocationId);
    void SetMonsterLocation(const UserReadGuard& user, int64_t monsterId);
    /// Shows a monster from a report. The player's data may no longer contain this monster, so the caller passes its
    /// level and type.
    void SetMonster(int64_t monsterId, int32_t level, MonsterTypeId type, bool isAlive);
    void Set(int32_t buildingTypeId, int32_t level, int64_t ownerId);
    void SetTechnology(int32_t techId, int32_t techLevel);
    void SetVirizid();
    void SetUnknown();

private:
    void Show(AvatarTypes type) { AvatarType.Set(type); }
};

/// Shows the player's hero as an animated figure.
class CharacterContext : public Context {
    VANTREL_OBJECT(CharacterContext)
    IntProperty AnimationId, CharacterId;
    BoolProperty IsSelected, IsPortraitView;
    TriggerProperty ResetCameraTrigger;

    void Set(int32_t characterId, bool isPortraitView);
};

/// Shows how active an alliance is, and which bonus the alliance gets for it.
class AllianceActivityContext : public Context {
    VANTREL_OBJECT(AllianceActivityContext)
public:
    IntProperty ActivityPercent;
    /// 0: the alliance is so inactive that the server will delete it if this continues. 1: it is active enough to stay,
    /// but not for a bonus. 2: it gets the lowest bonus for alliances of its size. 3: it gets the next higher bonus,
    /// and so on.
    IntProperty ActivityTypeIndex;

    void Set(const AllianceActivityDayHistory& day);
    void Set(const AllianceActivityBonusInfo& bonus);

private:
    void Show(int32_t percent, const AllianceActivityBonusInfo* bonus);
};

}
