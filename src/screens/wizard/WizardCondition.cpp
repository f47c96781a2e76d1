#include "screens/wizard/WizardCondition.h"

#include <algorithm>

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(WizardCondition, Object, "Assets.Mobile.Views.Base.Controls.Wizard.WizardCondition", FIELD(Kind),
             FIELD(Parts), FIELD(Options), FIELD(Children))

/// Returns true if the condition is met. The parts of an "All" condition may be met one after the other.
bool WizardCondition::IsApplies(const Ref<WizardCondition>& condition, const UserReadGuard& user, IChecker& provider) {
    if (!condition) return false;
    if (condition->Kind == WizardConditionKind::Leaf) return provider.Check(user, *condition);
    const auto& children = condition->Children;
    if (children.IsNullOrEmpty()) return false;
    if (condition->Kind == WizardConditionKind::Any)
        return children.Any([&](const Ref<WizardCondition>& child) { return IsApplies(child, user, provider); });
    if (condition->Kind != WizardConditionKind::All) return false;
    auto& results = condition->_results;
    results.resize(static_cast<size_t>(children.Count()));
    for (int32_t i = 0; i < children.Count(); ++i)
        if (!results[i]) results[i] = IsApplies(children[i], user, provider);
    if (std::ranges::find(results, false) != results.end()) return false;
    results.assign(results.size(), false);
    return true;
}

/// Compares an event with this condition, number by number. Option 1 requires that the numbers differ.
bool WizardCondition::Check(const List<int32_t>& state) const {
    if (state.IsNullOrEmpty() || Parts.IsNullOrEmpty()) return false;
    for (int32_t i = 0; i < Parts.Count(); ++i) {
        if (i >= state.Count()) return false;
        const int32_t option = Options && i < Options.Count() ? Options[i] : 0;
        if (option == 0 && state[i] != Parts[i]) return false;
        if (option == 1 && state[i] == Parts[i]) return false;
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
