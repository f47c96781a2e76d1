#pragma once

#include "screens/controls/AllianceEmblemContext.h"
#include "screens/scene/map/MapProperties.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

enum class PopupType : int32_t;
class LocationNote;
class RaidLocation;
class UserMonster;
class UserNote;

/// Something that stands on the world map.
class GlobalMapItemContext : public RefreshableContext {
    VANTREL_OBJECT(GlobalMapItemContext)
    MapPosProperty Position;

    /// A tap on it.
    virtual void OpenMenu() {}
    /// Of the base that it belongs to, if it stands outside of one.
    virtual MapPosStruct GetOwnerPosition() const { return Position; }

protected:
    /// The map goes there meanwhile.
    void OpenPopup(PopupType type, const Ref<const Object>& shown);
};

/// Shows a record. A newer copy of the record is another one.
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
    /// As it is known now; null when it isn't any more, and then all stays as it was.
    virtual Ref<TNote> Find() const { return _note; }
    virtual void OnRefresh(const UserReadGuard& user) = 0;

private:
    void Refresh(const UserReadGuard& user) final {
        if (!_note) return;
        auto now = Find();
        if (!now) return;
        _note = std::move(now);
        OnRefresh(user);
    }

    Ref<TNote> _note;
};

/// Whose it is, as the ring around it shows.
VANTREL_ENUM(MapRelation, int32_t, None = 0, Own = 1, Ally = 2, Enemy = 3)

/// A player's base.
class GlobalMapSectorContext : public GlobalMapNoteContext<const UserNote> {
    VANTREL_OBJECT(GlobalMapSectorContext)
    StringProperty SectorName;
    StringProperty FlagCode;
    IntProperty Level;
    BoolProperty IsInAlliance;
    BoolProperty ShowNoviceDome;
    /// Robbed, or hit by a missile, a short while ago.
    BoolProperty FireEnabled, MissileFireEnabled;
    IntProperty SectorSkinId;
    IntProperty SectorOwnerTypeId;
    IntProperty Relation;
    IntProperty SectorTeleportationStateId;
    BoolProperty Shield;
    /// 0: against everything, 1: against intelligence.
    IntProperty ShieldIcon;
    BoolProperty HasVIP;
    IntProperty VIPLevel;
    /// The name of who has the support for VIPs stands out.
    BoolProperty HasVipPanelSectorName;
    /// What the player has noted about its owner.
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

/// Base of what stands on the map for everybody.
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
    /// Its kind, and for biochips also its level.
    IntProperty MineTypeIndex;
    /// It is there for a time only.
    BoolProperty IsDynamicMine;
    IntProperty Relation;

    void OpenMenu() override;

protected:
    void OnRefresh(const UserReadGuard& user) override;
};

/// A target that only this player sees.
class GlobalMapRaidLocationContext : public GlobalMapNoteContext<RaidLocation> {
    VANTREL_OBJECT(GlobalMapRaidLocationContext)
    StringProperty Name, TextureName;
    IntProperty Level;
    BoolProperty IsDestroyed;
    /// When the player's troops are there; their march isn't shown.
    StringProperty Troops;

    void OpenMenu() override;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void OnRefresh(const UserReadGuard& user) override;
};

/// A monster for generals.
class GlobalMapMonsterContext : public GlobalMapNoteContext<UserMonster> {
    VANTREL_OBJECT(GlobalMapMonsterContext)
    StringProperty Name;
    IntProperty Level;
    /// 1 to 3, by its level.
    IntProperty ModelIndex;
    BoolProperty IsDestroyed;

    static int32_t GetModelIndex(int32_t level);

    void OpenMenu() override;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void OnRefresh(const UserReadGuard& user) override;
};

/// What alliances hold.
class GlobalMapHeldLocationContext : public GlobalMapLocationNoteContext {
public:
    /// Of the alliance that holds it.
    IntProperty Relation;
    Child<AllianceEmblemContext> AllianceEmblem;
    BoolProperty ShowAllianceLogo;
    /// "[ABC]" of that alliance.
    StringProperty AvatarAbr;

protected:
    void ShowHolder(const UserReadGuard& user, std::optional<int64_t> allianceId);
};

/// A tower, which alliances fight for.
class GlobalMapTowerLocationContext : public GlobalMapHeldLocationContext {
    VANTREL_OBJECT(GlobalMapTowerLocationContext)
    StringProperty Name;
    IntProperty Level;

    void OpenMenu() override;

protected:
    void OnRefresh(const UserReadGuard& user) override;
};

/// An alliance's city.
class GlobalMapAllianceCityContext : public GlobalMapHeldLocationContext {
    VANTREL_OBJECT(GlobalMapAllianceCityContext)
    StringProperty CityName;
    /// Where there is little room: that of its alliance, or its own if it has none.
    StringProperty ShortName;
    IntProperty Level;
    /// How it looks: by its level, or a number of 100 and more for a look of its own.
    IntProperty GlobalMapImageProperty;
    /// It is new, and nobody may attack it.
    BoolProperty ShowNoviceDome;
    /// It has lost a level a short while ago.
    BoolProperty FireEnabled;

    void OpenMenu() override;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void OnRefresh(const UserReadGuard& user) override;
};

}
