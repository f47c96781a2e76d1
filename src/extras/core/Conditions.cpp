#include "extras/core/Conditions.h"

#include "base/Exception.h"

namespace vantrel {

void Condition::SubscribeSucceeded(const Action<>& action) {
    const std::lock_guard lock(_lock);
    _succeeded += action;
}
void Condition::UnsubscribeSucceeded(const Action<>& action) {
    const std::lock_guard lock(_lock);
    _succeeded -= action;
}
void Condition::SubscribeFailed(const Action<>& action) {
    const std::lock_guard lock(_lock);
    _failed += action;
}
void Condition::UnsubscribeFailed(const Action<>& action) {
    const std::lock_guard lock(_lock);
    _failed -= action;
}

void Condition::Raise(const Action<>& outcome) {
    Action<> subscribers;
    {
        const std::lock_guard lock(_lock);
        subscribers = outcome;
    }
    subscribers.SafeInvoke();
}

void CndQueue::Check() {
    _next = 0;
    CheckNext();
}

/// Checks the next condition. `_decisiveAnswer` is the answer that ends the queue early: false for "and", true for
/// "or". If no condition is left, none has given this answer, so the queue as a whole gives the opposite answer.
void CndQueue::CheckNext() {
    const Ref held(this);  // without this reference, clearing `_self` could destroy the queue
    if (_next == _conditions.Count()) {
        _self = nullptr;
        return Raise(!_decisiveAnswer);
    }
    _condition = _conditions[_next++];
    if (!_condition) {
        _self = nullptr;
        throw NullReferenceException("Conditions queue cannot contain null elements.");
    }
    // The answer can come later. Keep the queue alive until then, even if nobody else has a reference to it.
    _self = held;
    const auto condition = _condition;  // a copy, because an answer can replace `_condition` during Check()
    condition->SubscribeSucceeded({this, &CndQueue::OnSucceeded});
    condition->SubscribeFailed({this, &CndQueue::OnFailed});
    condition->Check();
}

void CndQueue::OnAnswer(bool answer) {
    const Ref held(this);
    _condition->UnsubscribeSucceeded({this, &CndQueue::OnSucceeded});
    _condition->UnsubscribeFailed({this, &CndQueue::OnFailed});
    if (answer != _decisiveAnswer) return CheckNext();
    _self = nullptr;
    Raise(_decisiveAnswer);
}

static List<Ref<ICondition>> Together(const Ref<ICondition>& first, const List<Ref<ICondition>>& others) {
    List<Ref<ICondition>> all{first};
    all.AddRange(others);
    return all;
}

Ref<CndQueueAnd> And(const Ref<ICondition>& self, const List<Ref<ICondition>>& conditions) {
    return New<CndQueueAnd>(Together(self, conditions));
}
Ref<CndQueueOr> Or(const Ref<ICondition>& self, const List<Ref<ICondition>>& conditions) {
    return New<CndQueueOr>(Together(self, conditions));
}
Ref<ICondition> IfOk(const Ref<ICondition>& self, const Action<>& ok) {
    self->SubscribeSucceeded(ok);
    return self;
}
Ref<ICondition> IfFail(const Ref<ICondition>& self, const Action<>& fail) {
    self->SubscribeFailed(fail);
    return self;
}

}
