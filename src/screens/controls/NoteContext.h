#pragma once

#include "screens/controls/AvatarContexts.h"

namespace vantrel {

class RaidLocation;
enum class ExternalBuildingTypeId : int32_t;

/// Shows the opponent in a report. The opponent can be a player, a place on the map or unknown.
class NoteContext : public Context {
    VANTREL_OBJECT(NoteContext)
public:
    VANTREL_NESTED_ENUM(Type, int32_t,
        UserNote = 0, LocationNote = 1, RaidLocationNote = 2, BattleResultExternalSlotNote = 3)

    /// The coordinates are "" if they are unknown.
    StringProperty Name, MapPosX, MapPosY, CountryCode;
    /// One of the values of `Type`, or -1 if nothing is shown.
    IntProperty NoteType;
    Child<AvatarExtendedContext> AvatarContext;

    // The first three functions call `Reset()` if their second argument is null.
    void Set(const UserReadGuard& user, const Ref<const vantrel::UserNote>& note);
    void Set(const UserReadGuard& user, const Ref<const vantrel::LocationNote>& note);
    void Set(const UserReadGuard& user, const Ref<RaidLocation>& raid);
    void SetExternalBuilding(ExternalBuildingTypeId type, int32_t level, int64_t ownerId);
    void SetVirizid();
    void SetUnknown();
    void Reset();

    /// Shows the opponent's place on the map.
    void OnLocationClick();

private:
    void Show(int32_t type, const String& name, const Ref<const MapPos>& pos);

    int64_t _noteId = 0;
    Ref<const MapPos> _pos;
};

}
