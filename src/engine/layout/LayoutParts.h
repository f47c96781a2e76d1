#pragma once

#include "base/Object.h"

/// \file
/// What a component is to the layout. An axis is 0 for across and 1 for up and down.

namespace vantrel {

/// How large something is to be. A value below 0 is unset: another component of the node, or nothing, tells it.
struct LayoutSize {
    float min = -1, preferred = -1, flexible = -1;
};

/// Tells how large its node is to be.
class ILayoutElement : public Interface {
public:
    /// All below has been measured.
    virtual void Measure(int32_t axis) {}
    virtual LayoutSize SizeOn(int32_t axis) const = 0;
    /// Of several components on a node, the highest that has a value set tells it; among equals the largest value.
    virtual int32_t LayoutPriority() const { return 0; }
};

/// Places rectangles: its own, or see `ILayoutGroup`.
class ILayoutController : public Interface {
public:
    virtual void Place(int32_t axis) = 0;
};

/// Places those right below its node. A change below leads to it.
class ILayoutGroup : public ILayoutController {};

/// Takes its node out of the layout of the group above while `IgnoresLayout`.
class ILayoutIgnorer : public Interface {
public:
    virtual bool IgnoresLayout() const = 0;
};

}
