#pragma once

#include "screens/scene/sector/SpecialClickerContext.h"

namespace vantrel {

class TroopsOrder;
struct TrainingPlace;
enum class UnitShopTab : int32_t;

/// The bubble above a building that trains troops. Shows troops that are ready, or the troops that are being trained.
class TrainingClicker : public SpecialClickerContext {
public:
    explicit TrainingClicker(const TrainingPlace& place) : _place(place) {}
    /// Creates the bubble. Returns null if the building doesn't train troops.
    static Ref<TrainingClicker> TryMake(int32_t buildingTypeId);
    /// Returns the tab where the player trains the troops of a building. Returns null if the building doesn't train
    /// troops.
    static std::optional<UnitShopTab> TabOf(int32_t buildingTypeId);
    void OnClickClicker() override;

protected:
    SpecialClickerType Type() const override { return SpecialClickerType::Units; }
    void Subscribe(const UserReadGuard& user) override;
    void Show(const UserReadGuard& user, const SceneObject& building) override;

private:
    const TrainingPlace& _place;
    UserRef<TroopsOrder> _order;  // the order that the bubble shows
};

/// The bubble above the hospital. Shows wounded troops and the progress of healing.
class HospitalClicker : public SpecialClickerContext {
public:
    void OnClickClicker() override;

protected:
    SpecialClickerType Type() const override { return SpecialClickerType::Hospital; }
    void Subscribe(const UserReadGuard& user) override;
    void Show(const UserReadGuard& user, const SceneObject& building) override;
};

/// The bubble that says that the player can raise the rank of troops.
class TroopsTierClicker : public SpecialClickerContext {
public:
    void OnClickClicker() override;

protected:
    SpecialClickerType Type() const override { return SpecialClickerType::BattleExp; }
    void Subscribe(const UserReadGuard& user) override;
    void Show(const UserReadGuard& user, const SceneObject& building) override;
};

/// The bubble that says that the player can produce more traps.
class TrapsClicker : public SpecialClickerContext {
public:
    void OnClickClicker() override;

protected:
    SpecialClickerType Type() const override { return SpecialClickerType::DefenceCenter; }
    void Subscribe(const UserReadGuard& user) override;
    void Show(const UserReadGuard& user, const SceneObject& building) override;
};

}
