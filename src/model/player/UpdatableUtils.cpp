#include "model/player/UpdatableUtils.h"

#include "core/LogManager.h"
#include "system/Clock.h"
#include "system/System.h"

namespace vantrel {

static constinit Logger Log("UpdatableUtils");

static constexpr int64_t SlowMs = 31;

int64_t UpdatableUtils::Milliseconds() { return System::Clock().Elapsed().Ticks() / TimeSpan::TicksPerMillisecond; }

void UpdatableUtils::CheckTime(const TypeInfo& type, int64_t start) {
    const int64_t taken = Milliseconds() - start;
    if (taken >= SlowMs) Log.WarnFormat("{0} update (too slow): {1} ms", type.name, taken);
}

void UpdatableUtils::CopyMembers(const TypeInfo& type, Object* to, const Object* from) {
    if (to == from) return;
    for (const auto* each = &type; each; each = each->base) {
        for (const auto& member : each->members) {
            if (!member.IsStored()) continue;
            auto* target = reinterpret_cast<std::byte*>(to) + member.offset;
            const auto* source = reinterpret_cast<const std::byte*>(from) + member.offset;
            const auto& traits = member.type->Variable();
            if (traits.destroy) traits.destroy(target, 1);
            if (traits.copy)
                traits.copy(target, source, 1);
            else
                std::memcpy(target, source, traits.size);
        }
    }
}

}
