#pragma once

#include "model/player/UserRef.h"
#include "screens/controls/AvatarContexts.h"
#include "screens/controls/ResourcesContext.h"
#include "screens/forms/TroopsStates.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

/// The progress of a mine. An ordinary mine stores its products until the player collects them. In a dynamic mine, the
/// troops carry the resources home.
class LocationProgressContext : public RefreshableContext {
    VANTREL_OBJECT(LocationProgressContext)
public:
    /// The amount that the mine has produced and the largest amount that it can store, for example "120/500".
    StringProperty AvailableResources;
    /// How full the mine's store is, from 0 to 1.
    FloatProperty Progress;
    BoolProperty AvailableToCollect;
    /// `MaxCollectionTime` is the time until the mine's store is full. `StopTime` is the time until the mine closes.
    StringProperty MaxCollectionTime, StopTime;
    /// True if the mine's store is full. The mine then produces nothing until the player collects the products.
    BoolProperty IsFull;
    /// The player must wait for some time between two collections. This is the remaining time, or "Collect" if the
    /// player can collect the products now.
    StringProperty NextCollectionTime;
    /// The amount that the troops in a dynamic mine can take home. This is as much as they can carry, but not more than
    /// the mine contains.
    IntProperty Capacity;
    /// The time until the troops in a dynamic mine start to mine, or "" if they have already started.
    StringProperty MiningStart{""};

    void Set(const UserRef<Location>& location);
    void Set(const Ref<const LocationNote>& note);

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void ShowPublicData();
    void ShowMine(const Location& mine);
    void ShowDynamicMine(const UserReadGuard& user, const Location& mine);
    void ShowAmounts(double collected, double limit, double progress);

    UserRef<Location> _location;
    Ref<const LocationNote> _note;
};

/// A row for a mine. Shows its products and its owner, and has buttons for the player's actions.
class LocationItemContext : public Context {
    VANTREL_OBJECT(LocationItemContext)
public:
    StringProperty Name, MapPos, Distance;
    IntProperty Level, Picture;
    StringProperty ProductionSpeed;
    Child<ResourcesContext> Resources;
    BoolProperty IsUserOwner, IsOtherUserOwner, IsFriend;
    /// True if another player holds the mine who isn't an ally.
    BoolProperty CanAttack;
    Child<vantrel::AvatarContext> AvatarContext;
    /// `Status` is the name of the base of the player who holds the mine, and `AllianceName` is this player's alliance.
    StringProperty Status, AllianceName;
    // The number and the defence of the player's troops in the mine.
    StringProperty GarrisonCapacity, GarrisonDefence;
    /// True if the player needs this mine for a quest. An arrow then points to the row.
    BoolProperty WizardTarget;
    Child<LocationProgressContext> LocationProgress;
    BoolProperty IsDynamicMine;
    /// True if the row is in the radar's list of mines. This list is part of the contacts screen. The client reports to
    /// the server if the player sends troops from this screen.
    bool IsInRadarList = false;

    int64_t Id() const noexcept { return _id; }
    void Set(const UserReadGuard& user, const Ref<Location>& location);
    void Set(const UserReadGuard& user, const Ref<const LocationNote>& note);

    /// Opens the screen that sends troops to attack the mine. After a victory, the troops stay in an ordinary mine, but
    /// return home from a dynamic mine.
    void OnAttack() { OpenTroopsSending(IsDynamicMine ? TroopsOrderId::Attack : TroopsOrderId::Occupation); }
    void OnOccupationCallback() { OpenTroopsSending(TroopsOrderId::Occupation); }
    void OnDefenceCallback() { OpenTroopsSending(TroopsOrderId::Reinforcement); }
    void OnReconCallback() { OpenTroopsSending(TroopsOrderId::Intelligence); }
    /// Shows the player's troops in the mine.
    void OnOpenCallback();
    void OnGoTo();
    void CollectMineResources();
    /// Calls the player's troops home from the mine.
    void OnSendClick();

private:
    void OpenTroopsSending(TroopsOrderId order);
    void SetPlace(const UserReadGuard& user, const Ref<vantrel::MapPos>& pos);
    void ShowOccupant(const UserReadGuard& user, std::optional<int64_t> occupantId);
    void SetMine(int32_t typeId, double resourcesPerHour, double total, double remaining);
    void SetGarrisonInfo(const UserReadGuard& user);

    UserRef<Location> _location;
    int64_t _id = 0;
    std::optional<int64_t> _unitIdToOpen;
};

}
