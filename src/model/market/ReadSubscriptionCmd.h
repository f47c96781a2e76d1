/*
 * Sends a subscription id and an exposure id to the server in one "ReadSubscription" request,
 * whose result type is `Void`.
 */
#pragma once

#include <cstdint>

#include "model/commands/UserCmd.h"

namespace vantrel {

class ReadSubscriptionInput : public Object {
    VANTREL_OBJECT(ReadSubscriptionInput)
    int32_t SubscriptionId = 0;
    String ExposureId;
};

/// Reports to the server that the player looks at a subscription offer.
class ReadSubscriptionCmd : public UserCmd<ReadSubscriptionCmd, ReadSubscriptionInput, Void> {
public:
    ReadSubscriptionCmd(int32_t subscriptionId, const String& exposureId)
        : UserCmd("ReadSubscription", MakeInput<ReadSubscriptionInput>([&](auto& input) {
                      // Both values are written into the input object, so the request doesn't
                      // depend on the caller's arguments later.
                      input.SubscriptionId = subscriptionId;
                      input.ExposureId = exposureId;
                  })) {}
};

}
