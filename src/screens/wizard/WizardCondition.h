#pragma once

#include <vector>

#include "base/Enum.h"
#include "base/List.h"

namespace vantrel {

class UserReadGuard;

/// `All` takes its time: each part has to apply once, to this or that event.
VANTREL_ENUM(WizardConditionKind, int32_t, Leaf = 0, Any = 1, All = 2)

/// What has to happen, or to be so, before a tutorial goes on. An absent or empty one never applies.
///
///     {Parts: [2, 5]}                                                      # the shop for buildings was opened
///     {Kind: Any, Children: [{Parts: [18, 1]}, {Parts: [2, 5], Options: [0, 1]}]}
///
/// Parts are a `WizardManager::Event::ConditionType` and what it tells; those that it tells beyond them don't matter.
class WizardCondition : public Object {
    VANTREL_OBJECT(WizardCondition)
    /// Answers a leaf: it compares it with what has happened.
    class IChecker {
    public:
        virtual bool Check(const UserReadGuard& user, const WizardCondition& condition) = 0;

    protected:
        ~IChecker() = default;
    };

    WizardConditionKind Kind = WizardConditionKind::Leaf;
    List<int32_t> Parts;
    /// For each of the parts: 0 or nothing when it must be equal, 1 when it must differ, others when it doesn't matter.
    List<int32_t> Options;
    List<Ref<WizardCondition>> Children;

    /// -1 for an empty one.
    int32_t Type() const { return PartOr(0, -1); }
    /// What it is about: a type of buildings, a quest, a permission.
    int32_t GetSutableValue() const { return PartOr(1, -1); }

    /// May note what has applied so far.
    static bool IsApplies(const Ref<WizardCondition>& condition, const UserReadGuard& user, IChecker& provider);
    /// Compares a leaf with what has happened.
    bool Check(const List<int32_t>& state) const;
    /// Forgets what has applied so far, for all below as well.
    static void ResetConditionStates(const Ref<WizardCondition>& condition);

private:
    int32_t PartOr(int32_t index, int32_t absent) const {
        return Parts && index < Parts.Count() ? Parts[index] : absent;
    }

    std::vector<bool> _results;
};

}
