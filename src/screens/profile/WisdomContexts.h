#pragma once

#include "viewmodel/RefreshableContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// A bonus to choose, once the player is wise enough.
class WisdomItemContext : public SimpleContext {
    VANTREL_OBJECT(WisdomItemContext)
public:
    VANTREL_NESTED_ENUM(ResearchState, int32_t, Locked = 0, Researched = 2, Active = 3)

    StringProperty Bonuses;
    IntProperty State;

    void Set(const UserReadGuard& user, int32_t skillId);
    void OnClick();

private:
    int32_t _skillId = 0;
};

/// A level of wisdom. Of its skills, one is active.
class WisdomRowContext : public SimpleContext {
    VANTREL_OBJECT(WisdomRowContext)
    Child<ContextList<WisdomItemContext>> Masteries;
    /// Of the player, where that counts.
    IntProperty Level;
    BoolProperty IsDeveloped;

    void Set(const UserReadGuard& user, int32_t level);
};

/// How wise the player is, and what he has made of it.
class UserWisdomContext : public RefreshableContext {
    VANTREL_OBJECT(UserWisdomContext)
    Child<ContextList<WisdomRowContext>> Masteries;
    IntProperty Level;
    FloatProperty ProgressValue;
    /// "120/500"; "" on the last level.
    StringProperty ProgressLabel;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
