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
    /// Each building that trains troops has a tab in `FormType::UnitShopForm`. Returns this tab, or null if the
    /// building doesn't train troops.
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

/// The bubble above the hospital. Shows the number of wounded troops and the progress of their healing.
class HospitalClicker : public SpecialClickerContext {
public:
    void OnClickClicker() override;

protected:
    SpecialClickerType Type() const override { return SpecialClickerType::Hospital; }
    void Subscribe(const UserReadGuard& user) override;
    void Show(const UserReadGuard& user, const SceneObject& building) override;
};

/// The bubble above a building that upgrades troops to a higher level. Shows the progress of an upgrade, or that the
/// player can start one.
class TroopsTierClicker : public SpecialClickerContext {
public:
    void OnClickClicker() override;

protected:
    SpecialClickerType Type() const override { return SpecialClickerType::BattleExp; }
    void Subscribe(const UserReadGuard& user) override;
    void Show(const UserReadGuard& user, const SceneObject& building) override;
};

/// The bubble above the defence centre, which produces traps for the base. Shows the progress, or that the player can
/// produce more traps.
class TrapsClicker : public SpecialClickerContext {
public:
    void OnClickClicker() override;

protected:
    SpecialClickerType Type() const override { return SpecialClickerType::DefenceCenter; }
    void Subscribe(const UserReadGuard& user) override;
    void Show(const UserReadGuard& user, const SceneObject& building) override;
};

}
