#pragma once

#include <vector>

#include "base/Enum.h"
#include "base/List.h"

namespace vantrel {

class UserReadGuard;

/// An `All` condition is fulfilled after each child was fulfilled once. This can happen at different times.
VANTREL_ENUM(WizardConditionKind, int32_t, Leaf = 0, Any = 1, All = 2)

/// A condition that must be fulfilled before a tutorial continues. A null or empty condition is never fulfilled.
///
///     {Parts: [2, 5]}               # the shop for buildings was opened
///     # the player has level 1, or another screen than the shop for buildings was opened
///     {Kind: Any, Children: [{Parts: [18, 1]}, {Parts: [2, 5], Options: [0, 1]}]}
///
/// The first part is a `WizardManager::Event::ConditionType`. The other parts are compared with the numbers that
/// describe the event. Further numbers of the event are ignored.
class WizardCondition : public Object {
    VANTREL_OBJECT(WizardCondition)
    /// Checks a leaf condition against the last event.
    class IChecker {
    public:
        virtual bool Check(const UserReadGuard& user, const WizardCondition& condition) = 0;

    protected:
        ~IChecker() = default;
    };

    WizardConditionKind Kind = WizardConditionKind::Leaf;
    List<int32_t> Parts;
    /// `Options[i]` says how `Parts[i]` is compared with the event's number `i`. 0: the numbers must be equal. This is
    /// the default. 1: the numbers must differ. Other values: `Parts[i]` isn't compared.
    List<int32_t> Options;
    List<Ref<WizardCondition>> Children;

    /// Returns -1 for an empty condition.
    int32_t Type() const { return PartOr(0, -1); }
    /// Returns the second part, or -1 if there is none. It is the id of the building type, quest or permission that the
    /// condition is about.
    int32_t GetSuitableValue() const { return PartOr(1, -1); }

    /// Returns true if the condition is fulfilled. An `All` condition remembers which of its children were fulfilled.
    static bool Applies(const Ref<WizardCondition>& condition, const UserReadGuard& user, IChecker& checker);
    /// Compares the parts with the numbers that describe an event.
    bool Check(const List<int32_t>& state) const;
    /// Clears what `All` conditions remember, including those below this condition.
    static void ResetConditionStates(const Ref<WizardCondition>& condition);

private:
    int32_t PartOr(int32_t index, int32_t absent) const {
        return Parts && index < Parts.Count() ? Parts[index] : absent;
    }

    std::vector<bool> _results;
};

}
