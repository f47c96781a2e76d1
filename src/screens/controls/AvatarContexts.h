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

/// A player's portrait with his level and the emblem of his alliance. As with the other pictures here, a tap offers to
/// go to the place on the map.
class AvatarContext : public SimpleContext {
    VANTREL_OBJECT(AvatarContext)
public:
    IntProperty CurrentLevel;
    StringProperty Avatar;
    Child<AllianceEmblemContext> AllianceEmblem;
    BoolProperty HasAnAlliance;
    IntProperty ContactGroupId;
    /// His base can be looked for on the map.
    BoolProperty IsOnMap;

    /// `user` is null while nobody is signed in. The alliance's note is looked up, and fetched if need be.
    void Set(const UserReadGuard* user, const Ref<const UserNote>& note,
             const Ref<const AllianceNote>& alliance = nullptr);
    void Set(const UserReadGuard& user, const Ref<const UserNote>& note) { Set(&user, note); }
    /// For somebody who isn't on this world's map: neither the portrait nor the emblem can be tapped.
    void LeadNowhere();
    void SetAllianceAvatar(const Ref<const AllianceNote>& alliance);
    // The game's characters, and somebody nobody knows.
    void SetVirizid();
    void SetVozivud();
    void SetUnknown();

    void OnAvatarClick();

private:
    void SetSpecial(const char* avatar, int32_t level);

    Ref<const UserNote> _note;
};

/// A raid location, a mine or a monster's lair.
class LocationAvatarContext : public SimpleContext {
    VANTREL_OBJECT(LocationAvatarContext)
public:
    IntProperty Level, AvatarIndex;
    StringProperty TextureName;
    BoolProperty IsAttacking, IsMonsterAlive;
    /// Of a mine: kind and level.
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

class MonsterAvatarContext : public SimpleContext {
    VANTREL_OBJECT(MonsterAvatarContext)
public:
    IntProperty Level, AvatarIndex;
    /// In percent.
    IntProperty HpLevel;
    /// 0: unhurt, 1: hurt, 2: less than half alive.
    IntProperty CurrentHealthStatus;

    void Set(const Ref<UserMonster>& monster);
    void Set(int64_t monsterId, int32_t level, double hpLeft, MonsterTypeId type);
    void OnAvatarClick();

private:
    int64_t _monsterId = 0;
};

class TowerAvatarContext : public SimpleContext {
    VANTREL_OBJECT(TowerAvatarContext)
public:
    IntProperty Level, AvatarIndex, ContactGroupId;

    void Set(const UserReadGuard& user, const Ref<const LocationNote>& tower);
    /// One that the player holds.
    void Set(const UserReadGuard& user, const Ref<Location>& tower);
    void OnAvatarClick();

private:
    void Show(const UserReadGuard& user, int64_t id, int32_t level, const Ref<const MapPos>& pos);
    Ref<const MapPos> _pos;
};

class AllianceCityAvatarContext : public SimpleContext {
    VANTREL_OBJECT(AllianceCityAvatarContext)
public:
    IntProperty Level, AvatarIndex;

    void Set(const UserReadGuard& user, const Ref<const LocationNote>& city);
    void OnAvatarClick();

private:
    Ref<const LocationNote> _note;
};

class TechnologyAvatarContext : public SimpleContext {
    VANTREL_OBJECT(TechnologyAvatarContext)
    IntProperty Level, TechId;

    void Set(int32_t techId, int32_t techLevel);
};

class ExternalBuildingAvatarContext : public SimpleContext {
    VANTREL_OBJECT(ExternalBuildingAvatarContext)
public:
    IntProperty TypeId, Level;
    /// A tap leads there; not for the player's own.
    BoolProperty IsOnMap;

    void Set(int32_t typeId, int32_t level, int64_t ownerId);
    void OnAvatarClick();

private:
    Ref<const UserNote> _owner;
};

/// Whatever stands on the map.
class AvatarExtendedContext : public SimpleContext {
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
    /// One that may be gone.
    void SetMonster(int64_t monsterId, int32_t level, MonsterTypeId type, bool isAlive);
    void Set(int32_t buildingTypeId, int32_t level, int64_t ownerId);
    void SetTechnology(int32_t techId, int32_t techLevel);
    void SetVirizid();
    void SetUnknown();

private:
    void Show(AvatarTypes type) { AvatarType.Set(static_cast<int32_t>(type)); }
};

/// The figure that a player is.
class CharacterContext : public SimpleContext {
    VANTREL_OBJECT(CharacterContext)
    IntProperty AnimationId, CharacterId;
    BoolProperty IsSelected, IsPortraitView;
    TriggerProperty ResetCameraTrigger;

    void Set(int32_t characterId, bool isPortraitView);
};

/// How active an alliance is, and for how much of a bonus that is enough.
class AllianceActivityContext : public SimpleContext {
    VANTREL_OBJECT(AllianceActivityContext)
public:
    IntProperty ActivityPercent;
    /// 0: too little, 1: for no bonus, from 2 on the bonus's rank among those for alliances of that size.
    IntProperty ActivityTypeIndex;

    void Set(const AllianceActivityDayHistory& day);
    void Set(const AllianceActivityBonusInfo& bonus);

private:
    void Show(int32_t percent, const AllianceActivityBonusInfo* bonus);
};

}
