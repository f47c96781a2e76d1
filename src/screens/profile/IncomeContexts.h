#pragma once

#include "viewmodel/RefreshableContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

enum class EffectTypeId : int32_t;

/// A reason why the player gets more of a resource.
class IncomeBonusContext : public SimpleContext {
    VANTREL_OBJECT(IncomeBonusContext)
    struct State {
        String Name, Value;
    };
    StringProperty Name, Value;

    void Set(const State& state);
};

/// What the player has of a resource, and how much comes by the hour. A tap tells why.
class ResourceIncomeContext : public SimpleContext {
    VANTREL_OBJECT(ResourceIncomeContext)
    StringProperty Picture;  // in `Pictures/Rewards`
    StringProperty Amount;
    DoubleProperty Progress;  // of the store
    /// "" for what isn't produced.
    StringProperty PerHour;
    /// It gets less.
    BoolProperty IsLoss;
    BoolProperty IsOpen;
    Child<ContextList<IncomeBonusContext>> Bonuses;
    BoolProperty CanBoost;

    struct Resource;
    static const void* KeyOf(const Resource* resource) { return resource; }
    void Set(const UserReadGuard& user, const Resource* resource);
    void OnClick() { IsOpen.Set(!IsOpen); }
    /// Offers items that speed it up for a while.
    void OnBoost();

private:
    const Resource* _resource = nullptr;
};

/// Everything that the player earns, on his page.
class IncomeContext : public RefreshableContext {
    VANTREL_OBJECT(IncomeContext)
    Child<ContextList<ResourceIncomeContext>> Resources;

protected:
    void Subscribe(const UserReadGuard& user) override { Subscriber.EnableOnNormalized(user); }
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override { Refresh(user); }
};

}
