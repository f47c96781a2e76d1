#pragma once

#include <cstdint>

#include "base/Ref.h"

namespace vantrel {

class AvatarExtendedContext;
class ExternalSlotResult;
class LocationNote;
class Message;
class NoteContext;
class RaidLocation;
class UserNote;
class UserReadGuard;

/// Whom or what a report names: one of these, somebody unknown, or, when it is none of them, the game's own enemy.
struct BattleResultNote {
    Ref<const vantrel::UserNote> UserNote = {};
    Ref<vantrel::RaidLocation> RaidLocation = {};
    Ref<const vantrel::LocationNote> LocationNote = {};
    /// A building outside of its owner's sector.
    Ref<const ExternalSlotResult> ExternalSlot = {};
    int64_t SlotOwnerId = 0;
    bool IsUnknownEnemy = false;

    /// With whom a report of any kind has to do.
    static BattleResultNote GetNotes(const UserReadGuard& user, const Message& message);
    /// A player, or by a negative id a location.
    static BattleResultNote GetNotes(int64_t targetId);
    // The sides of a battle.
    static BattleResultNote GetAttackerNotes(const UserReadGuard& user, const Message& message);
    static BattleResultNote GetDefenderNotes(const UserReadGuard& user, const Message& message);

    bool IsVirizid() const noexcept {
        return !UserNote && !RaidLocation && !LocationNote && !ExternalSlot && !IsUnknownEnemy;
    }
    void Show(const UserReadGuard& user, NoteContext& card) const;
    void Show(const UserReadGuard& user, AvatarExtendedContext& avatar) const;
};

}
