#pragma once

#include "screens/controls/AvatarContexts.h"

namespace vantrel {

class RaidLocation;
enum class ExternalBuildingTypeId : int32_t;

/// The opponent in a report: a player, a place, or nobody knows who.
class NoteContext : public SimpleContext {
    VANTREL_OBJECT(NoteContext)
public:
    VANTREL_NESTED_ENUM(Type, int32_t,
        UserNote = 0, LocationNote = 1, RaidLocationNote = 2, BattleResultExternalSlotNote = 3)

    /// The place is "" where nobody knows it.
    StringProperty Name, MapPosX, MapPosY, CountryCode;
    /// A `Type`, or -1.
    IntProperty NoteType;
    Child<AvatarExtendedContext> AvatarContext;

    // Null resets it.
    void Set(const UserReadGuard& user, const Ref<const vantrel::UserNote>& note);
    void Set(const UserReadGuard& user, const Ref<const vantrel::LocationNote>& note);
    void Set(const UserReadGuard& user, const Ref<RaidLocation>& raid);
    void SetExternalBuilding(ExternalBuildingTypeId type, int32_t level, int64_t ownerId);
    void SetVirizid();
    void SetUnknown();
    void Reset();

    /// Shows the place on the map.
    void OnLocationClick();

private:
    void Show(int32_t type, const String& name, const Ref<const MapPos>& pos);

    int64_t _noteId = 0;
    Ref<const MapPos> _pos;
};

}
