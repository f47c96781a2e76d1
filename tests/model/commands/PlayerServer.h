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

/// The input of a command that earns goods. The client adds `Amount` at once, and `Bonus` when the server has answered.
class EarnInput : public Object {
    VANTREL_OBJECT(EarnInput)
    int32_t Id = 0;
    int64_t Amount = 0;
    int64_t Bonus = 0;
};

/// Defines how the server handles a request.
enum class Fate { Accept, Refuse, LoseRequest, LoseAnswer, SpoilAnswer, UnreadableAnswer, HoldAnswer };

/// Simulates the game server of one player. The player has goods, and produces more as time passes. The server answers
/// on the thread that sends the request.
class PlayerServer : public Implements<Object, IWeb> {
public:
    explicit PlayerServer(DateTime start) : _start(start) {}

    void Send(const Ref<WebRequest>& request) override { SendHere(request); }
    void SendHere(const Ref<WebRequest>& request) override;
    void Abort(const Ref<WebRequest>& request) override;
    /// Called when the client notices that a request or an answer was lost.
    Action<> OnLost;

    /// Sends an answer that was held back. Returns false if there is none.
    bool Release(size_t index = 0);

    /// Sets how the next requests are handled. All later requests are accepted.
    void Plan(std::initializer_list<Fate> fates);
    /// Returns how often the server has executed the command with this id.
    int Done(int32_t id) const;
    int64_t Goods() const;
    int64_t Revision() const;
    /// Returns the state that a sign-in or a full refresh sends.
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

    mutable std::recursive_mutex _mutex;  // protects all members below
    const DateTime _start;
    int64_t _goods = 100;
    int64_t _revision = 1;
    std::deque<Fate> _fates;
    std::vector<Answer> _held;
    std::map<std::string, std::string> _answers;  // by request id; a repeated request gets the first answer again
    std::map<int32_t, int> _done;
};

}
