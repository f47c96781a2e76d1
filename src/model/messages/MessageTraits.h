#pragma once

#include "base/Object.h"

namespace vantrel {

class Message;
enum class AdviserTypeId : int32_t;

/// Assigns each message of the player's mail to a group. This application uses `ThornvaleEngineMessageTraits`.
/// `VelmoraEngineMessageTraits` is for other applications, which are built elsewhere.
class IMessageTraits : public Interface {
public:
    virtual AdviserTypeId GetGroupId(const Message& message) const = 0;
};

class ThornvaleEngineMessageTraits : public Implements<Object, IMessageTraits> {
public:
    AdviserTypeId GetGroupId(const Message& message) const override;
};

class VelmoraEngineMessageTraits : public Implements<Object, IMessageTraits> {
public:
    AdviserTypeId GetGroupId(const Message& message) const override;
};

}
