#pragma once

#include "engine/nodes/Component.h"
#include "viewmodel/events/Notice.h"

namespace vantrel {

/// An object that reacts to clicks. Call `Click` when the player has clicked the object.
class IClick : public Interface {
public:
    virtual void Click() = 0;
};

/// An object that raises `Clicked` when it is clicked.
class IClickHandler : public IClick {
public:
    Notice<> Clicked;
    void Click() override { Clicked.Raise(); }
};

/// Makes a building of the base react to clicks. The building's view subscribes to `Clicked`.
class SectorClickBinding : public Implements<Component, IClickHandler> {
    VANTREL_OBJECT(SectorClickBinding)
};

}
