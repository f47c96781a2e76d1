#pragma once

#include "screens/scene/sector/SpecialClickerContext.h"

namespace vantrel {

class TroopsOrder;
struct TrainingPlace;
enum class UnitShopTab : int32_t;

/// Where troops are trained: those that are ready, or will be next.
class TrainingClicker : public SpecialClickerContext {
public:
    explicit TrainingClicker(const TrainingPlace& place) : _place(place) {}
    /// Null for buildings that train nobody.
    static Ref<TrainingClicker> TryMake(int32_t buildingTypeId);
    /// Where the player trains those of a building; absent for others.
    static std::optional<UnitShopTab> TabOf(int32_t buildingTypeId);
    void OnClickClicker() override;

protected:
    SpecialClickerType Type() const override { return SpecialClickerType::Units; }
    void Subscribe(const UserReadGuard& user) override;
    void Show(const UserReadGuard& user, const SceneObject& building) override;

private:
    const TrainingPlace& _place;
    UserRef<TroopsOrder> _order;  // that the bubble is about
};

/// The wounded, and those who are being healed.
class HospitalClicker : public SpecialClickerContext {
public:
    void OnClickClicker() override;

protected:
    SpecialClickerType Type() const override { return SpecialClickerType::Hospital; }
    void Subscribe(const UserReadGuard& user) override;
    void Show(const UserReadGuard& user, const SceneObject& building) override;
};

/// Troops that can have a higher rank.
class TroopsTierClicker : public SpecialClickerContext {
public:
    void OnClickClicker() override;

protected:
    SpecialClickerType Type() const override { return SpecialClickerType::BattleExp; }
    void Subscribe(const UserReadGuard& user) override;
    void Show(const UserReadGuard& user, const SceneObject& building) override;
};

/// There is room for more traps.
class TrapsClicker : public SpecialClickerContext {
public:
    void OnClickClicker() override;

protected:
    SpecialClickerType Type() const override { return SpecialClickerType::DefenceCenter; }
    void Subscribe(const UserReadGuard& user) override;
    void Show(const UserReadGuard& user, const SceneObject& building) override;
};

}
