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

/// Turns resources into others. What takes time can be done only once at a time for each kind of output; the rest
/// happens at once, and as often as `scaleFactor` says.
class StartResourceConversionJobCmd : public UserEditCmd<StartResourceConversionJobCmd, StartResourceConversionJobInput,
                                                         StartResourceConversionJobOutput> {
    using Input = StartResourceConversionJobInput;
    using Output = StartResourceConversionJobOutput;

public:
    explicit StartResourceConversionJobCmd(int32_t typeId, int32_t scaleFactor = 1);

    /// The stores can take what comes of it, with what the running job will bring.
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
