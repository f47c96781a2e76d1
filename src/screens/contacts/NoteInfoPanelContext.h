#pragma once

#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class MapPos;
class TroopsSendingState;
enum class TroopsOrderId : int32_t;
enum class UserContactGroupId : int32_t;

/// Shows what the player can do with a contact and how much the player can rob. If an attack isn't possible, shows the
/// reason.
class NoteInfoPanelContext : public RefreshableContext {
    VANTREL_OBJECT(NoteInfoPanelContext)
public:
    /// False for a tower or the city of an alliance.
    BoolProperty IsPlayer;
    BoolProperty BelongsToCurrentAlliance;
    /// The travel time of the player's troops to the contact. Troops that can't carry resources don't count. If the
    /// other troops have different speeds, the text contains the longest and the shortest time.
    StringProperty TravelTime;
    IntProperty CurrentBattlesCount, MaxBattlesCount;
    /// The amount that the player can still rob from this contact, although the name says "robbed".
    StringProperty RobbedResourcesCount;
    /// `RobberyAvailabilityTimer` is the time until the next robbery is possible, and `MissileStrikeTimer` the time
    /// until the next missile strike is possible. "" if it is possible now.
    StringProperty RobberyAvailabilityTimer, MissileStrikeTimer;
    /// The reason why an attack isn't possible, or "".
    StringProperty Warning;
    /// True if an attack isn't possible because the player has no alliance.
    BoolProperty NeedsAlliance;
    /// True for towers and cities of other alliances.
    BoolProperty CanAttack;
    /// True for players outside the player's alliance.
    BoolProperty CanRob;
    /// True for all players, if the server allows missile strikes.
    BoolProperty CanStrike;
    // `CanScout` is false only for towers and cities of the player's own alliance. `CanReinforce` is true for players
    // and places of the player's alliance. On some servers, it is true for all players.
    BoolProperty CanScout, CanReinforce;

    /// Shows what the player can do with this contact. `id` is positive for players and negative for places. 0 hides
    /// the panel. `group` is the contact's group.
    void Set(int64_t id, UserContactGroupId group);

    void OnRobbery();
    void OnAttack();
    void OnIntelligence();
    void OnMissileStrike();
    void OnReinforcement();
    void OnSendResources();
    void OnOpenDialog();
    void OnOpenEmbassyForm();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void ShowRobberies(const UserReadGuard& user);
    void ShowButtons(const UserReadGuard& user, bool isPlace);
    Ref<TroopsSendingState> GetState(TroopsOrderId order) const;
    void Send(TroopsOrderId order) const;
    /// Opens the screen for sending troops to a tower or a city. If this is forbidden, shows the reason instead.
    void SendToPlace(TroopsOrderId order) const;

    int64_t _id = 0;
    UserContactGroupId _group{};
};

}
