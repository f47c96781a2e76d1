#pragma once

#include "base/Object.h"

/// \file
/// The interfaces between components and the layout. Axis 0 is horizontal and axis 1 is vertical.

namespace vantrel {

/// The size that a component asks for. A group gives a child at least the size `min`, and `preferred` if there is
/// enough space. The children share the space that is left in proportion to their `flexible`. A value below 0 isn't
/// set. Another component of the node can then set it.
struct LayoutSize {
    float min = -1, preferred = -1, flexible = -1;
};

/// A component that asks for a size for its node.
class ILayoutElement : public Interface {
public:
    /// Prepares the result of `SizeOn`. Called after everything below the node was measured.
    virtual void Measure(int32_t axis) {}
    virtual LayoutSize SizeOn(int32_t axis) const = 0;
    /// If several components of a node set a value, the value with the highest priority is used. If priorities are
    /// equal, the largest value is used.
    virtual int32_t LayoutPriority() const { return 0; }
};

/// A component that sets the size of its node. If it is an `ILayoutGroup`, it places the children of the node instead.
class ILayoutController : public Interface {
public:
    virtual void Place(int32_t axis) = 0;
};

/// A component that places the children of its node. It is called again when something below has changed.
class ILayoutGroup : public ILayoutController {};

/// While `IgnoresLayout` returns true, the group above ignores the node of this component.
class ILayoutIgnorer : public Interface {
public:
    virtual bool IgnoresLayout() const = 0;
};

}
