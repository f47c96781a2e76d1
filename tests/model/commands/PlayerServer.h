#pragma once

#include <deque>
#include <map>
#include <mutex>
#include <string>
#include <vector>

#include "model/commands/UserResponse.h"
#include "system/Web.h"
#include "system/WebException.h"

namespace vantrel {

/// What a player earns in one action: at once, and more if the server says so.
class EarnInput : public Object {
    VANTREL_OBJECT(EarnInput)
    int32_t Id = 0;
    int64_t Amount = 0;
    int64_t Bonus = 0;
};

/// What becomes of a request.
enum class Fate { Accept, Refuse, LoseRequest, LoseAnswer, SpoilAnswer, UnreadableAnswer, HoldAnswer };

/// The game server of one player, who has goods and produces by the clock. It holds the truth, and answers on the
/// thread that sends.
class PlayerServer : public Implements<Object, IWeb> {
public:
    explicit PlayerServer(DateTime start) : _start(start) {}

    void Send(const Ref<WebRequest>& request) override { SendHere(request); }
    void SendHere(const Ref<WebRequest>& request) override;
    void Abort(const Ref<WebRequest>& request) override;
    /// Sends an answer that was held back. Gives whether there was one.
    bool Release(size_t index = 0);

    /// For the next requests; those after them are accepted.
    void Plan(std::initializer_list<Fate> fates);
    /// How often an action was done.
    int Done(int32_t id) const;
    int64_t Goods() const;
    int64_t Revision() const;
    /// As a sign-in or full refresh sends it.
    Ref<UserGameData> State() const;
    int64_t Produced(DateTime time) const { return (time - _start).Ticks() / TimeSpan::TicksPerMillisecond; }

private:
    struct Answer {
        Ref<WebRequest> Request;
        std::string Body;
    };

    std::string Process(const WebRequest& request);
    static void Deliver(const Answer& answer);
    static void Fail(const Ref<WebRequest>& request, WebExceptionStatus status);

    mutable std::recursive_mutex _mutex;  // of all below
    const DateTime _start;
    int64_t _goods = 100;
    int64_t _revision = 1;
    std::deque<Fate> _fates;
    std::vector<Answer> _held;
    std::map<std::string, std::string> _answers;  // by request id, for those that are sent again
    std::map<int32_t, int> _done;
};

}
