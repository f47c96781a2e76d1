#pragma once

#include "base/Object.h"

namespace vantrel {

class Message;
enum class AdviserTypeId : int32_t;

/// Assigns each message of the player's mail to a group. Other applications have other groups.
class IMessageTraits : public Interface {
public:
    virtual AdviserTypeId GetGroupId(const Message& message) const = 0;
};

class ThornvaleEngineMessageTraits : public Implements<Object, IMessageTraits> {
public:
    AdviserTypeId GetGroupId(const Message& message) const override;
};

}
