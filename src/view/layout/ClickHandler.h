#pragma once

#include "engine/nodes/Component.h"
#include "viewmodel/events/Notice.h"

namespace vantrel {

/// Something that can be clicked by code.
class IClick : public Interface {
public:
    virtual void Click() = 0;
};

/// Tells of clicks on it.
class IClickHandler : public IClick {
public:
    Notice<> Clicked;
    void Click() override { Clicked.Raise(); }
};

/// Tells of clicks on an object of the world.
class SectorClickBinding : public Implements<Component, IClickHandler> {
    VANTREL_OBJECT(SectorClickBinding)
};

}
