#pragma once

#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class MapPos;
class TroopsSendingState;
enum class TroopsOrderId : int32_t;
enum class UserContactGroupId : int32_t;

/// What the player could get from a contact now, what speaks against it, and the ways to do it.
class NoteInfoPanelContext : public RefreshableContext {
    VANTREL_OBJECT(NoteInfoPanelContext)
public:
    /// A player, and no tower or city of an alliance.
    BoolProperty IsPlayer;
    BoolProperty BelongsToCurrentAlliance;
    /// Of those who carry what is robbed: the slowest, and the fastest if that differs.
    StringProperty TravelTime;
    IntProperty CurrentBattlesCount, MaxBattlesCount;
    /// What can still be robbed of him.
    StringProperty RobbedResourcesCount;
    /// Until the next robbery and the next strike; "" when they can be done now.
    StringProperty RobberyAvailabilityTimer, MissileStrikeTimer;
    /// Why he can't be attacked; "" for nothing.
    StringProperty Warning;
    /// Because the player has no alliance.
    BoolProperty NeedsAlliance;
    /// A tower or city of others.
    BoolProperty CanAttack;
    /// A player who is no ally.
    BoolProperty CanRob;
    BoolProperty CanStrike;
    // Players always; of places only those of others, or else of his alliance.
    BoolProperty CanScout, CanReinforce;

    /// As `ContactId` has it, 0 for nobody, and what the player has noted him for.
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
    Ref<TroopsSendingState> GetState(TroopsOrderId order) const;
    void Send(TroopsOrderId order) const;
    /// To a tower or city, unless the alliances forbid it.
    void SendToPlace(TroopsOrderId order) const;

    int64_t _id = 0;
    UserContactGroupId _group{};
};

}
