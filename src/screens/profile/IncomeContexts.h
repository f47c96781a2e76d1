#pragma once

#include "viewmodel/RefreshableContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

enum class EffectTypeId : int32_t;

/// A line that explains a part of the income.
class IncomeBonusContext : public Context {
    VANTREL_OBJECT(IncomeBonusContext)
    struct State {
        String Name, Value;
    };
    StringProperty Name, Value;

    void Set(const State& state);
};

/// Shows the amount of a resource and its income per hour. A tap shows where the income comes from.
class ResourceIncomeContext : public Context {
    VANTREL_OBJECT(ResourceIncomeContext)
    StringProperty Picture;  // name of a picture in `Pictures/Rewards`
    StringProperty Amount;
    DoubleProperty Progress;  // how full the store is
    /// The income per hour, or "" if the resource isn't produced.
    StringProperty PerHour;
    /// True if the upkeep of troops and buildings is higher than the production.
    BoolProperty IsLoss;
    BoolProperty IsOpen;
    Child<ContextList<IncomeBonusContext>> Bonuses;
    BoolProperty CanBoost;

    struct Resource;
    static const void* KeyOf(const Resource* resource) { return resource; }
    void Set(const UserReadGuard& user, const Resource* resource);
    void OnClick() { IsOpen.Set(!IsOpen); }
    /// Offers items that increase the production for a limited time.
    void OnBoost();

private:
    const Resource* _resource = nullptr;
};

/// The list of the player's income on the profile page.
class IncomeContext : public RefreshableContext {
    VANTREL_OBJECT(IncomeContext)
    Child<ContextList<ResourceIncomeContext>> Resources;

protected:
    void Subscribe(const UserReadGuard& user) override { Subscriber.EnableOnNormalized(user); }
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override { Refresh(user); }
};

}
