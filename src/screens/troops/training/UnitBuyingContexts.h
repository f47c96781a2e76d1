#pragma once

#include "screens/controls/QuantitySliders.h"
#include "screens/controls/ResourcesContext.h"

namespace vantrel {

class BuyCmd;
class SceneObjectType;

/// Lets the player select a number of troops and get them. Derived classes train or buy them.
class UnitInfoBaseContext : public RefreshableContext {
    VANTREL_OBJECT(UnitInfoBaseContext)
public:
    UnitInfoBaseContext();

    Child<SliderControlBaseContext> Quantity;
    /// The price of the selected number of troops.
    Child<ResourcesContext> RequiredResources;

    /// Sets the type of troops. Null removes the selection.
    void Set(const Ref<const SceneObjectType>& type);
    void StartTrainingUnits();

protected:
    const Ref<const SceneObjectType>& CurrentUnitType() const noexcept { return _type; }
    int32_t Count() const { return Quantity->Value(); }
    /// Runs the action. If the player's income can't support the additional troops, asks for a confirmation first.
    static void CheckConsumption(const SceneObjectType& type, int32_t count, Action<> action);

    virtual Ref<Resources> GetPrice(const UserReadGuard& user, const SceneObjectType& type, int32_t count) const {
        return nullptr;
    }
    /// Trains or buys the troops. The price was already checked.
    virtual void BuyUnits(const Ref<const SceneObjectType>& type, int32_t count) {}
    /// Shows the values for the selected number of troops. Called after each change and each second.
    virtual void ShowQuantity(const UserReadGuard& user);
    /// Returns how many troops the slider selects when the player opens a type of troops. If the slider's range doesn't
    /// contain this number, the slider selects the nearest one.
    virtual int32_t GetDefaultQuantity(const UserReadGuard& user) const { return 1; }

    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void PayAndGet(const Ref<const SceneObjectType>& type, int32_t count);
    void OnQuantityChanged();

    Ref<const SceneObjectType> _type;
    bool _isAnother = false;
    void OnQuantity(int32_t) { OnQuantityChanged(); }
    const Action<int32_t> _onQuantityChanged{this, &UnitInfoBaseContext::OnQuantity};
};

/// Trains troops in the base. The queue has a limit. If an order is too large, the player can train the part that fits.
class UnitInfoDefaultContext : public UnitInfoBaseContext {
    VANTREL_OBJECT(UnitInfoDefaultContext)
public:
    BoolProperty TrainingTimeLimitExceeded, QueueSizeLimitExceeded;
    /// How much training time the player can still add to the queue. "" if there is no time limit.
    StringProperty QueueTrainingTime;
    /// The time for training the selected number of troops.
    StringProperty FullTrainingTime;

    /// If `byQuest` is true, the player can train only one unit, because a quest asks for one.
    void SetByQuest(bool byQuest) noexcept { _byQuest = byQuest; }

protected:
    /// The queue that trains a type of troops. A limit of 0 means that there is no limit.
    struct Queue {
        TimeSpan Time, TimeLimit;
        int64_t Count = 0, CountLimit = 0;

        int64_t Free() const noexcept { return CountLimit - Count; }
        /// Returns how many more troops fit into the queue, which must have a time limit. `timeForOne` is the usual
        /// training time of one unit. `savedTime` is how much faster the whole order is trained.
        int64_t FreeFor(TimeSpan timeForOne, TimeSpan savedTime) const;
    };
    static Queue GetQueue(const UserReadGuard& user, const SceneObjectType& type);

    Ref<Resources> GetPrice(const UserReadGuard& user, const SceneObjectType& type, int32_t count) const override;
    void BuyUnits(const Ref<const SceneObjectType>& type, int32_t count) override;
    void ShowQuantity(const UserReadGuard& user) override;
    virtual int32_t GetMaxQuantity(const UserReadGuard& user) const;
    /// Returns how many troops the player can pay for.
    int32_t GetAffordable(const UserReadGuard& user) const;
    /// Returns how many troops of this type the player ordered last time, or less if the player can't pay for so many.
    /// Returns 1 for the first order. A higher number could lead to orders by mistake, and these can't be cancelled.
    int32_t GetDefaultQuantity(const UserReadGuard& user) const override;
    /// When the command `order` starts, opens the tab that shows the new order.
    virtual void Follow(BuyCmd& order) const;

private:
    Ref<BuyCmd> OrderOf(const Ref<const SceneObjectType>& type, int64_t count) const;
    void OfferPart(const Ref<const SceneObjectType>& type, int64_t fittingCount, const String& question,
                   const String& fullMessage);

    bool _byQuest = false;
};

/// Buys troops on the black market. There is a limit for each purchase.
class UnitInfoBlackMarketContext : public UnitInfoBaseContext {
    VANTREL_OBJECT(UnitInfoBlackMarketContext)

protected:
    Ref<Resources> GetPrice(const UserReadGuard& user, const SceneObjectType& type, int32_t count) const override;
    void BuyUnits(const Ref<const SceneObjectType>& type, int32_t count) override;
    void ShowQuantity(const UserReadGuard& user) override;
};

}
