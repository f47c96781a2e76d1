#pragma once

// The game's commands report their result through callbacks instead.

#include <mutex>

#include "base/Action.h"
#include "base/List.h"

namespace vantrel {

/// A test that may take some time. Subscribe to success and failure before you call Check(). Each check ends with one
/// of these two results.
class ICondition : public Interface {
public:
    virtual void SubscribeSucceeded(const Action<>& action) = 0;
    virtual void UnsubscribeSucceeded(const Action<>& action) = 0;
    virtual void SubscribeFailed(const Action<>& action) = 0;
    virtual void UnsubscribeFailed(const Action<>& action) = 0;
    virtual void Check() = 0;
};

/// The base class of conditions, which stores the subscribers. RaiseSucceeded() and RaiseFailed() don't catch
/// exceptions from subscribers, so Check() can throw them.
class Condition : public Implements<Object, ICondition> {
public:
    void SubscribeSucceeded(const Action<>& action) override;
    void UnsubscribeSucceeded(const Action<>& action) override;
    void SubscribeFailed(const Action<>& action) override;
    void UnsubscribeFailed(const Action<>& action) override;

protected:
    void RaiseSucceeded() { Raise(_succeeded); }
    void RaiseFailed() { Raise(_failed); }

private:
    void Raise(const Action<>& outcome);

    std::mutex _lock;
    Action<> _succeeded;
    Action<> _failed;
};

class CndAlwaysTrue : public Condition {
public:
    void Check() override { RaiseSucceeded(); }
};
class CndAlwaysFalse : public Condition {
public:
    void Check() override { RaiseFailed(); }
};

/// Checks several conditions one after the other, until one of them decides the result. The queue can only run one
/// check at a time, so don't call Check() again before it has answered.
class CndQueue : public Condition {
public:
    void Check() override;

protected:
    CndQueue(List<Ref<ICondition>> conditions, bool decisiveAnswer)
        : _conditions(std::move(conditions)), _decisiveAnswer(decisiveAnswer) {}

private:
    void CheckNext();
    void OnSucceeded() { OnAnswer(true); }
    void OnFailed() { OnAnswer(false); }
    void OnAnswer(bool answer);
    void Raise(bool outcome) { outcome ? RaiseSucceeded() : RaiseFailed(); }

    List<Ref<ICondition>> _conditions;
    const bool _decisiveAnswer;  // the queue ends as soon as a condition gives this answer
    int32_t _next = 0;
    Ref<ICondition> _condition;  // the condition that is being checked
    Ref<CndQueue> _self;         // keeps the queue alive until it has answered
};

/// Succeeds if all conditions succeed.
class CndQueueAnd : public CndQueue {
public:
    explicit CndQueueAnd(List<Ref<ICondition>> conditions)
        : CndQueue(std::move(conditions), /*decisiveAnswer=*/false) {}
};
/// Succeeds if one of the conditions succeeds.
class CndQueueOr : public CndQueue {
public:
    explicit CndQueueOr(List<Ref<ICondition>> conditions) : CndQueue(std::move(conditions), /*decisiveAnswer=*/true) {}
};

// Functions that combine conditions: `IfOk(And(connected, {loggedIn}), {this, &Screen::Open})->Check()`

Ref<CndQueueAnd> And(const Ref<ICondition>& self, const List<Ref<ICondition>>& conditions);
Ref<CndQueueOr> Or(const Ref<ICondition>& self, const List<Ref<ICondition>>& conditions);
Ref<ICondition> IfOk(const Ref<ICondition>& self, const Action<>& ok);
Ref<ICondition> IfFail(const Ref<ICondition>& self, const Action<>& fail);

}
