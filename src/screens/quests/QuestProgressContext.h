#pragma once

#include <optional>
#include <variant>

#include "model/player/UserRef.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class Ability;
class QuestCompletionByBattle;
class QuestState;
class Resources;
class SceneObject;
class TroopsOrder;

/// Finishes at once what a quest waits for: a construction, a research, a training.
class QuestBoostContext : public SimpleContext {
    VANTREL_OBJECT(QuestBoostContext)
public:
    using Target = std::variant<UserRef<SceneObject>, UserRef<TroopsOrder>, UserRef<Ability>>;

    BoolProperty Visibility;
    /// In gold.
    StringProperty Price;
    BoolProperty IsEnoughRes;
    /// The player needn't pay: it costs nothing, or he has items for it.
    BoolProperty FreeBoost;
    StringProperty ButtonText;

    void Set(const UserReadGuard& user, const Target& target);
    void OnBoostClick();

private:
    Ref<Resources> GetBoostPrice(const UserReadGuard& user) const;
    void Buy();

    Target _target;
};

/// How far a quest is: so many of so many, or the time that what it waits for still takes.
class QuestProgressContext : public RefreshableContext {
    VANTREL_OBJECT(QuestProgressContext)
public:
    /// From 0 to 1.
    FloatProperty ProgressValue;
    StringProperty Title;
    BoolProperty Visibility;
    Child<QuestBoostContext> ProgressBoost;

    void Set(const UserRef<QuestState>& quest);

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    UserRef<QuestState> _quest;
};

}
