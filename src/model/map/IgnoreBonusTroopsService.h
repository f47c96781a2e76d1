#pragma once

#include "base/Object.h"

namespace vantrel {

class SceneObjectType;

/// Decides which types of troops don't get stronger from bonuses.
class IIgnoreBonusTroopsService : public Interface {
public:
    virtual bool IsIgnored(const SceneObjectType& type) const = 0;
};

class MobileIgnoreBonusTroopsService : public Implements<Object, IIgnoreBonusTroopsService> {
public:
    bool IsIgnored(const SceneObjectType& type) const override;
};
class SocialIgnoreBonusTroopsService : public Implements<Object, IIgnoreBonusTroopsService> {
public:
    bool IsIgnored(const SceneObjectType& type) const override;
};

}
