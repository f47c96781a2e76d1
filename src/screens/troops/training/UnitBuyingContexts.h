#pragma once

#include "screens/controls/QuantitySliders.h"
#include "screens/controls/ResourcesContext.h"

namespace vantrel {

class BuyCmd;
class SceneObjectType;

/// Chooses how many troops of a kind the player gets, and gets them.
class UnitInfoBaseContext : public RefreshableContext {
    VANTREL_OBJECT(UnitInfoBaseContext)
public:
    UnitInfoBaseContext();

    Child<SliderControlBaseContext> Quantity;
    /// Of all that are chosen.
    Child<ResourcesContext> RequiredResources;

    /// Null for none.
    void Set(const Ref<const SceneObjectType>& type);
    void StartTrainingUnits();

protected:
    const Ref<const SceneObjectType>& CurrentUnitType() const noexcept { return _type; }
    int32_t Count() const { return Quantity->Value(); }
    /// Warns the player when he can't keep so many, and runs the action if that is fine with him.
    static void CheckConsumption(const SceneObjectType& type, int32_t count, Action<> action);

    virtual Ref<Resources> GetPrice(const UserReadGuard& user, const SceneObjectType& type, int32_t count) const {
        return nullptr;
    }
    /// They are paid for.
    virtual void BuyUnits(const Ref<const SceneObjectType>& type, int32_t count) {}
    /// After another quantity was chosen, and as time goes on.
    virtual void ShowQuantity(const UserReadGuard& user);
    /// What is proposed for another kind of troops, within the limits.
    virtual int32_t GetDefaultQuantity(const UserReadGuard& user) const { return 1; }

    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void Train(const Ref<const SceneObjectType>& type, int32_t count);
    void OnQuantityChanged();

    Ref<const SceneObjectType> _type;
    bool _isAnother = false;
    void OnQuantity(int32_t) { OnQuantityChanged(); }
    const Action<int32_t> _onQuantityChanged{this, &UnitInfoBaseContext::OnQuantity};
};

/// Trains troops in the sector. The queue has limits; of an order that is too large the player can have the part that
/// fits.
class UnitInfoDefaultContext : public UnitInfoBaseContext {
    VANTREL_OBJECT(UnitInfoDefaultContext)
public:
    BoolProperty TrainingTimeLimitExceeded, QueueSizeLimitExceeded;
    /// How long the queue can still become.
    StringProperty QueueTrainingTime;
    /// Of all that are chosen.
    StringProperty FullTrainingTime;

    /// A quest asks for one.
    void SetByQuest(bool byQuest) noexcept { _byQuest = byQuest; }

protected:
    /// Of the queue that trains a type. A limit of 0 is none.
    struct Queue {
        TimeSpan Time, TimeLimit;
        int64_t Count = 0, CountLimit = 0;

        int64_t Free() const noexcept { return CountLimit - Count; }
        /// Of troops that take so long each: how many it still takes.
        int64_t FreeFor(TimeSpan each) const;
    };
    static Queue GetQueue(const UserReadGuard& user, const SceneObjectType& type);

    Ref<Resources> GetPrice(const UserReadGuard& user, const SceneObjectType& type, int32_t count) const override;
    void BuyUnits(const Ref<const SceneObjectType>& type, int32_t count) override;
    void ShowQuantity(const UserReadGuard& user) override;
    virtual int32_t GetMaxQuantity(const UserReadGuard& user) const;
    /// For so many the player's resources last.
    int32_t GetAffordable(const UserReadGuard& user) const;
    /// As many as last time: nobody gets back what an order took.
    int32_t GetDefaultQuantity(const UserReadGuard& user) const override;
    /// Leads to where the order stands then.
    virtual void Follow(BuyCmd& order) const;

private:
    Ref<BuyCmd> OrderOf(const Ref<const SceneObjectType>& type, int64_t count) const;
    void OfferPart(const Ref<const SceneObjectType>& type, int64_t fitting, const String& message,
                   const String& refusal);

    bool _byQuest = false;
};

/// Buys troops on the black market, which sells only so many at a time.
class UnitInfoBlackMarketContext : public UnitInfoBaseContext {
    VANTREL_OBJECT(UnitInfoBlackMarketContext)

protected:
    Ref<Resources> GetPrice(const UserReadGuard& user, const SceneObjectType& type, int32_t count) const override;
    void BuyUnits(const Ref<const SceneObjectType>& type, int32_t count) override;
    void ShowQuantity(const UserReadGuard& user) override;
};

}
