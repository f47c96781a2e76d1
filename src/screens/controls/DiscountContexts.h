#pragma once

#include "viewmodel/RefreshableContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class Discount;
enum class StaticDiscountTypeId : int32_t;

/// Shows a discount of a running event and the time until it ends.
class DiscountInfoContext : public RefreshableContext {
    VANTREL_OBJECT(DiscountInfoContext)
public:
    struct State {
        Ref<const vantrel::Discount> Discount;  // null if there is no discount
        Action<> OnDiscountExpire;
        bool ShowTime = true;
    };
    StringProperty Title, DiscountValue, Time;
    BoolProperty ShowTime;

    void Set(const State& state);

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    /// Updates the remaining time. Returns false if the discount has ended.
    bool ShowTimeLeft(const UserReadGuard& user);

    Ref<const vantrel::Discount> _discount;
    Action<> _onExpire;
};

/// Finds the active discounts of the given types. Derived classes show them.
class DiscountBaseContext : public RefreshableContext {
    VANTREL_OBJECT(DiscountBaseContext)
public:
    BoolProperty HasDiscount;
    BoolProperty SeveralDiscountsActive;

    void Set(const List<StaticDiscountTypeId>& types);

protected:
    struct DiscountInfo {
        Ref<const vantrel::Discount> Discount;
        StaticDiscountTypeId TypeId;
    };
    virtual void FillInfo(const UserReadGuard& user, const List<DiscountInfo>& discounts) = 0;
    void Subscribe(const UserReadGuard& user) override { Subscriber.EnableOnNormalized(user); }
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    List<StaticDiscountTypeId> _types;
    int32_t _runningCount = 0;
};

/// Shows the highest active discount of the given types. With `selectedType`, shows only the discount of that type.
class DiscountSimpleContext : public DiscountBaseContext {
    VANTREL_OBJECT(DiscountSimpleContext)
public:
    Child<DiscountInfoContext> Discount;

    void Set(const List<StaticDiscountTypeId>& types, std::optional<StaticDiscountTypeId> selectedType = {});

protected:
    void FillInfo(const UserReadGuard& user, const List<DiscountInfo>& discounts) override;

private:
    std::optional<StaticDiscountTypeId> _selectedType;
};

/// Shows all active discounts of the given types.
class DiscountTabContext : public DiscountBaseContext {
    VANTREL_OBJECT(DiscountTabContext)
    Child<ContextList<DiscountInfoContext>> Discounts;

protected:
    void FillInfo(const UserReadGuard& user, const List<DiscountInfo>& discounts) override;
};

}
