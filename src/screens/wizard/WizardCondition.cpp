#include "screens/wizard/WizardCondition.h"

#include <algorithm>

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(WizardCondition, Object, FIELD(Kind), FIELD(Parts), FIELD(Options), FIELD(Children))

/// The children of an `All` condition needn't be fulfilled at the same time, so `_results` stores which ones were
/// already fulfilled.
bool WizardCondition::Applies(const Ref<WizardCondition>& condition, const UserReadGuard& user, IChecker& checker) {
    if (!condition) return false;
    if (condition->Kind == WizardConditionKind::Leaf) return checker.Check(user, *condition);
    const auto& children = condition->Children;
    if (children.IsNullOrEmpty()) return false;
    if (condition->Kind == WizardConditionKind::Any)
        return children.Any([&](const Ref<WizardCondition>& child) { return Applies(child, user, checker); });
    if (condition->Kind != WizardConditionKind::All) return false;
    auto& results = condition->_results;
    results.resize(static_cast<size_t>(children.Count()));
    for (int32_t i = 0; i < children.Count(); ++i)
        if (!results[i]) results[i] = Applies(children[i], user, checker);
    const bool areAllMet = std::ranges::find(results, false) == results.end();
    if (!areAllMet) return false;
    results.assign(results.size(), false);  // next time, all children must be fulfilled again
    return true;
}

/// Returns true if all numbers are equal. `Options` can contain another rule for each number, for example that it must
/// differ.
bool WizardCondition::Check(const List<int32_t>& state) const {
    if (state.IsNullOrEmpty() || Parts.IsNullOrEmpty()) return false;
    constexpr int32_t MustBeEqual = 0, MustDiffer = 1;  // with other options, the number doesn't matter
    for (int32_t i = 0; i < Parts.Count(); ++i) {
        if (i >= state.Count()) return false;
        const int32_t option = Options && i < Options.Count() ? Options[i] : MustBeEqual;
        if (option == MustBeEqual && state[i] != Parts[i]) return false;
        if (option == MustDiffer && state[i] == Parts[i]) return false;
    }
    return true;
}

void WizardCondition::ResetConditionStates(const Ref<WizardCondition>& condition) {
    if (!condition) return;
    condition->_results.clear();
    if (!condition->Children) return;
    for (const auto& child : condition->Children) ResetConditionStates(child);
}

}
