#pragma once

#include "viewmodel/RefreshableContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class Discount;
enum class StaticDiscountTypeId : int32_t;

/// A discount of a running event, with the time left.
class DiscountInfoContext : public RefreshableContext {
    VANTREL_OBJECT(DiscountInfoContext)
public:
    struct State {
        Ref<const vantrel::Discount> Discount;  // null for none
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
    /// False when it is over.
    bool ShowTimeLeft(const UserReadGuard& user);

    Ref<const vantrel::Discount> _discount;
    Action<> _onExpire;
};

/// Finds the discounts that a screen asks for.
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
    int32_t _running = 0;
};

/// The best of them, or that of one type.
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

/// All of them.
class DiscountTabContext : public DiscountBaseContext {
    VANTREL_OBJECT(DiscountTabContext)
    Child<ContextList<DiscountInfoContext>> Discounts;

protected:
    void FillInfo(const UserReadGuard& user, const List<DiscountInfo>& discounts) override;
};

}
