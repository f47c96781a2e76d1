#pragma once

#include "base/DateTime.h"
#include "screens/controls/AllianceEmblemContext.h"
#include "screens/scene/map/MapProperties.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

enum class PopupType : int32_t;
class LocationNote;
class RaidLocation;
class UserMonster;
class UserNote;

/// An object on the world map.
class GlobalMapItemContext : public RefreshableContext {
    VANTREL_OBJECT(GlobalMapItemContext)
    MapPosProperty Position;

    /// Opens the menu of the object. Called when the player taps it.
    virtual void OpenMenu() {}
    /// Returns the position of the owner's base for an outpost, because outposts are drawn a little closer to this
    /// base. Returns `Position` for all other objects.
    virtual MapPosStruct GetOwnerPosition() const { return Position; }

protected:
    /// Opens a popup with information about the object, and moves the camera to it.
    void OpenPopup(PopupType type, const Ref<const Object>& shown);
};

/// Shows an object whose data is a record of type `TNote`. When the data changes, the server sends a new record instead
/// of changing the old one.
template <class TNote>
class GlobalMapNoteContext : public GlobalMapItemContext {
public:
    void Set(const Ref<TNote>& note) {
        if (_note == note) return;
        _note = note;
        MarkAsDirtyAndResubscribe();
    }
    const Ref<TNote>& Note() const noexcept { return _note; }

protected:
    /// Returns the newest data of the object. Override this function if the server can replace the data. Return null if
    /// the data was removed. The old data then stays visible until the map removes the item.
    virtual Ref<TNote> Find() const { return _note; }
    virtual void OnRefresh(const UserReadGuard& user) = 0;

private:
    void Refresh(const UserReadGuard& user) final {
        if (!_note) return;
        auto newest = Find();
        if (!newest) return;
        _note = std::move(newest);
        OnRefresh(user);
    }

    Ref<TNote> _note;
};

/// The relation to the owner of an object. It determines the colour of the ring around the object.
VANTREL_ENUM(MapRelation, int32_t, None = 0, Own = 1, Ally = 2, Enemy = 3)

/// The base of a player.
class GlobalMapSectorContext : public GlobalMapNoteContext<const UserNote> {
    VANTREL_OBJECT(GlobalMapSectorContext)
    StringProperty SectorName;
    StringProperty FlagCode;
    IntProperty Level;
    BoolProperty IsInAlliance;
    BoolProperty ShowNoviceDome;
    /// True if the base was robbed or hit by a missile a short time ago.
    BoolProperty FireEnabled, MissileFireEnabled;
    /// The number of the look, followed by the `MapRelation` if the base belongs to another player, for example
    /// "3Enemy".
    StringProperty SectorLook;
    IntProperty SectorOwnerTypeId;
    IntProperty Relation;
    IntProperty SectorTeleportationStateId;
    BoolProperty Shield;
    /// 0: shield against all attacks, 1: shield against reconnaissance. This value has no meaning if `Shield` is false.
    IntProperty ShieldIcon;
    BoolProperty HasVIP;
    IntProperty VIPLevel;
    /// True if the owner's name is highlighted because of a VIP bonus.
    BoolProperty HasVipPanelSectorName;
    /// True if the player has written a note about the owner.
    BoolProperty ShowNotesIcon;
    IntProperty NotesTypeId;

    void OpenMenu() override;
    void OnOpenNotes();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void OnRefresh(const UserReadGuard& user) override;

    Ref<const UserNote> Find() const override;

private:
    void ShowFires(const UserReadGuard& user);
    void ShowShield(const UserReadGuard& user);
    void ShowVip(const UserReadGuard& user);
    void ShowNote(const UserReadGuard& user);
};

/// Base class for mines, towers and cities. All players can see them.
class GlobalMapLocationNoteContext : public GlobalMapNoteContext<const LocationNote> {
protected:
    void Subscribe(const UserReadGuard& user) override;
    Ref<const LocationNote> Find() const override;
};

/// A mine.
class GlobalMapLocationContext : public GlobalMapLocationNoteContext {
    VANTREL_OBJECT(GlobalMapLocationContext)
    StringProperty Name;
    IntProperty Level;
    /// The number of the mine's picture. It depends on the type of the mine and, for mines with biochips, also on the
    /// level.
    IntProperty MineTypeIndex;
    /// True if the mine exists only for a limited time.
    BoolProperty IsDynamicMine;
    IntProperty Relation;

    void OpenMenu() override;

protected:
    void OnRefresh(const UserReadGuard& user) override;
};

/// A raid location, which only this player can see.
class GlobalMapRaidLocationContext : public GlobalMapNoteContext<RaidLocation> {
    VANTREL_OBJECT(GlobalMapRaidLocationContext)
    StringProperty Name, TextureName;
    IntProperty Level;
    BoolProperty IsDestroyed;
    /// True for a moment after the location was destroyed while the map was open. The map then shows how it falls.
    BoolProperty IsFalling;
    /// The time until the player's first troops arrive at the location. Empty if none are on the way.
    StringProperty Troops;

    void OpenMenu() override;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void OnRefresh(const UserReadGuard& user) override;
    void OnDisabled() override;

private:
    int64_t _shownId = 0;  // 0 while no location is shown
    DateTime _fallEnd;
};

/// A monster that the player's generals can fight.
class GlobalMapMonsterContext : public GlobalMapNoteContext<UserMonster> {
    VANTREL_OBJECT(GlobalMapMonsterContext)
    StringProperty Name;
    IntProperty Level;
    /// The `MonsterTypeId`, which selects the monster's picture. All screens show the same picture for a type.
    IntProperty Type;
    BoolProperty IsDestroyed;

    void OpenMenu() override;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void OnRefresh(const UserReadGuard& user) override;
};

/// Base class for locations that alliances can hold.
class GlobalMapHeldLocationContext : public GlobalMapLocationNoteContext {
public:
    /// The relation to the alliance that holds the location. Contains a `MapRelation`.
    IntProperty Relation;
    Child<AllianceEmblemContext> AllianceEmblem;
    BoolProperty ShowAllianceLogo;
    /// The short name of the alliance that holds the location, in brackets, for example "[ABC]".
    StringProperty AvatarAbr;

protected:
    void ShowHolder(const UserReadGuard& user, std::optional<int64_t> allianceId);
};

/// A tower. Alliances conquer towers to enlarge their territory.
class GlobalMapTowerLocationContext : public GlobalMapHeldLocationContext {
    VANTREL_OBJECT(GlobalMapTowerLocationContext)
    StringProperty Name;
    IntProperty Level;

    void OpenMenu() override;

protected:
    void OnRefresh(const UserReadGuard& user) override;
};

class GlobalMapAllianceCityContext : public GlobalMapHeldLocationContext {
    VANTREL_OBJECT(GlobalMapAllianceCityContext)
    StringProperty CityName;
    /// A short name for small labels. It is the alliance's short name, or the city's own name if there is none.
    StringProperty ShortName;
    IntProperty Level;
    /// The number of the city's picture. It depends on the city's level. If the city has a skin, the number depends on
    /// the skin instead and is a multiple of 100.
    IntProperty GlobalMapImageProperty;
    /// True if the city is new and protected from attacks.
    BoolProperty ShowNoviceDome;
    /// True if the city has lost a level a short time ago.
    BoolProperty FireEnabled;

    void OpenMenu() override;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void OnRefresh(const UserReadGuard& user) override;
};

}
