#pragma once

#include <cstdint>

#include "model/commands/UserEditCmd.h"
#include "model/economy/Payment.h"

namespace vantrel {

class ResourcesConversionJob;
class ResourcesConversionJobType;

class StartResourceConversionJobInput : public Object {
    VANTREL_OBJECT(StartResourceConversionJobInput)
    int32_t TypeId = 0;
    int32_t ScaleFactor = 1;
};

class StartResourceConversionJobOutput : public Object {
    VANTREL_OBJECT(StartResourceConversionJobOutput)
    Ref<ResourcesConversionJob> Job;
    Ref<Resources> Price;
};

/// Converts resources into others. Some conversions take time, and only one of them can run for each resulting
/// resource. All others are instant, and the player can do them several times at once (`scaleFactor`).
class StartResourceConversionJobCmd : public UserEditCmd<StartResourceConversionJobCmd, StartResourceConversionJobInput,
                                                         StartResourceConversionJobOutput> {
    using Input = StartResourceConversionJobInput;
    using Output = StartResourceConversionJobOutput;

public:
    explicit StartResourceConversionJobCmd(int32_t typeId, int32_t scaleFactor = 1);

    /// Returns true if the player's storage has room for the resources that this conversion produces. If another
    /// conversion into the same resource is still running, its result needs room too. `scale` says how many times the
    /// conversion is done.
    static bool HasRoom(const UserReadGuard& user, const ResourcesConversionJobType& type, double scale);

protected:
    void Validate(const UserReadGuard& user, const Ref<Input>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<Input>& input) override;
    void Edit(UserEditGuard& user, const Ref<Input>& input, const Ref<Output>& output) override;

private:
    Payment _payment;
    Ref<ResourcesConversionJob> _job;
    Ref<const ResourcesConversionJobType> _type;
};

}
