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

/// A player or a place in a report, for example the opponent in a battle. Only one of the members is set, because each
/// member is for another kind of opponent. If none is set, the opponent is an enemy that belongs to the game.
struct BattleResultNote {
    Ref<const vantrel::UserNote> UserNote = {};
    Ref<vantrel::RaidLocation> RaidLocation = {};
    Ref<const vantrel::LocationNote> LocationNote = {};
    // An outpost, and the player to whom it belongs.
    Ref<const ExternalSlotResult> ExternalSlot = {};
    int64_t SlotOwnerId = 0;
    bool IsUnknownEnemy = false;  // true if the attacker has used hidden missiles or hidden scouts

    /// Returns the player or the place whose picture is next to a report of any type. In a battle, this is the
    /// opponent.
    static BattleResultNote GetNotes(const UserReadGuard& user, const Message& message);
    /// Returns the player or the place with this id. Ids of places are negative.
    static BattleResultNote GetNotes(int64_t targetId);
    // The two sides of a battle.
    static BattleResultNote GetAttackerNotes(const UserReadGuard& user, const Message& message);
    static BattleResultNote GetDefenderNotes(const UserReadGuard& user, const Message& message);

    bool IsVirizid() const noexcept {
        return !UserNote && !RaidLocation && !LocationNote && !ExternalSlot && !IsUnknownEnemy;
    }
    void Show(const UserReadGuard& user, NoteContext& card) const;
    void Show(const UserReadGuard& user, AvatarExtendedContext& avatar) const;
};

}
