#pragma once

#include "engine/nodes/Component.h"
#include "viewmodel/events/Notice.h"

namespace vantrel {

/// Something that code can click.
class IClick : public Interface {
public:
    virtual void Click() = 0;
};

/// Reports clicks.
class IClickHandler : public IClick {
public:
    Notice<> Clicked;
    void Click() override { Clicked.Raise(); }
};

/// Reports clicks on an object of the base or the map.
class SectorClickBinding : public Implements<Component, IClickHandler> {
    VANTREL_OBJECT(SectorClickBinding)
};

}
