/*
 * Provides the two shared retry policies. Each is created at its first use and then serves all
 * commands, so a policy must not store data of a single command.
 */
#include "net/HttpFailover.h"

#include "net/HttpFailoverByGameServer.h"

namespace vantrel {

namespace {

class HttpFailoverDisabled : public Implements<Object, IHttpFailover> {
public:
    bool ReadTimeoutExtending() const override { return false; }
    int32_t Retries() const override { return 0; }
    // Null is allowed because Retries() is 0: SetFailover() reads the list only from two retries
    // on.
    List<int32_t> Timeouts() const override { return nullptr; }
    String GetNextRequestId() override { return nullptr; }
    void OnRetrySent() override {}
    void OnTimeout() override {}
    void OnTimeoutOnRead() override {}
    void OnExtendedTimeoutReadDone() override {}
    void OnRequestResultNotFound() override {}
    void OnRequestResultRestored() override {}
};

}

const Ref<IHttpFailover>& HttpFailover::Disabled() {
    // The reference is never released, so the policy outlives other static objects.
    static const auto& policy = *new Ref<IHttpFailover>(New<HttpFailoverDisabled>());
    return policy;
}

const Ref<IHttpFailover>& HttpFailover::ByGameServer() {
    static const auto& policy = *new Ref<IHttpFailover>(New<HttpFailoverByGameServer>());
    return policy;
}

}
