#pragma once

#include "base/Object.h"

namespace vantrel {

class SceneObjectType;

/// Bonuses, for example of generals, make the player's troops stronger. Some troops, for example universal missiles,
/// always keep their basic power. IsIgnored() returns true for them.
class IIgnoreBonusTroopsService : public Interface {
public:
    virtual bool IsIgnored(const SceneObjectType& type) const = 0;
};

class MobileIgnoreBonusTroopsService : public Implements<Object, IIgnoreBonusTroopsService> {
public:
    bool IsIgnored(const SceneObjectType& type) const override;
};

}
