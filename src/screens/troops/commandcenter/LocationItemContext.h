#pragma once

#include "model/player/UserRef.h"
#include "screens/controls/AvatarContexts.h"
#include "screens/controls/ResourcesContext.h"
#include "screens/forms/TroopsStates.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

/// How far a mine is with what it gives: one that the player holds, or by its note. What it has gathered waits there to
/// be collected; of a dynamic mine the player's troops carry it home.
class LocationProgressContext : public RefreshableContext {
    VANTREL_OBJECT(LocationProgressContext)
public:
    /// "120/500"
    StringProperty AvailableResources;
    /// From 0 to 1.
    FloatProperty Progress;
    BoolProperty AvailableToCollect;
    /// Until it has gathered all it can, and until there is nothing more to get.
    StringProperty MaxCollectionTime, StopTime;
    /// It gathers nothing more until the player collects.
    BoolProperty IsFull;
    /// Or that it is time to collect.
    StringProperty NextCollectionTime;
    /// Of a dynamic mine: what the troops there can carry.
    IntProperty Capacity;
    /// The time until the troops at a deposit start to mine; "" once they do.
    StringProperty MiningStart{""};

    void Set(const UserRef<Location>& location);
    void Set(const Ref<const LocationNote>& note);

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void ShowMine(const Location& mine);
    void ShowDynamicMine(const UserReadGuard& user, const Location& mine);
    void ShowAmounts(double collected, double limit, double progress);

    UserRef<Location> _location;
    Ref<const LocationNote> _note;
};

/// A mine: what it gives, who holds it, and what the player can do there.
class LocationItemContext : public SimpleContext {
    VANTREL_OBJECT(LocationItemContext)
public:
    StringProperty Name, MapPos, Distance;
    IntProperty Level, Picture;
    StringProperty ProductionSpeed;
    Child<ResourcesContext> Resources;
    BoolProperty IsUserOwner, IsOtherUserOwner, IsFriend;
    /// Neither the player nor an ally holds it.
    BoolProperty CanAttack;
    Child<vantrel::AvatarContext> AvatarContext;
    /// Who holds it.
    StringProperty Status, AllianceName;
    // The player's troops there.
    StringProperty GarrisonCapacity, GarrisonDefence;
    /// A quest is about this one.
    BoolProperty WizardTarget;
    Child<LocationProgressContext> LocationProgress;
    BoolProperty IsDynamicMine;
    /// Troops are sent there from among the contacts.
    bool FromContacts = false;

    int64_t Id() const noexcept { return _id; }
    void Set(const UserReadGuard& user, const Ref<Location>& location);
    void Set(const UserReadGuard& user, const Ref<const LocationNote>& note);

    /// Drives whoever is there out of a dynamic mine, and takes any other.
    void OnAttack() { DoAction(IsDynamicMine ? TroopsOrderId::Attack : TroopsOrderId::Occupation); }
    void OnOccupationCallback() { DoAction(TroopsOrderId::Occupation); }
    void OnDefenceCallback() { DoAction(TroopsOrderId::Reinforcement); }
    void OnReconCallback() { DoAction(TroopsOrderId::Intelligence); }
    /// Shows the player's troops there.
    void OnOpenCallback();
    void OnGoTo();
    void CollectMineResources();
    /// Calls the troops home from a dynamic mine.
    void OnSendClick();

private:
    void DoAction(TroopsOrderId order);
    void SetPlace(const UserReadGuard& user, const Ref<vantrel::MapPos>& pos);
    void SetMine(int32_t typeId, double resourcesPerHour, double total, double left);
    void SetGarrisonInfo(const UserReadGuard& user);

    UserRef<Location> _location;
    int64_t _id = 0;
    std::optional<int64_t> _unitIdToOpen;
};

}
