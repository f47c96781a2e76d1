#pragma once

#include "viewmodel/RefreshableContext.h"

namespace vantrel {

enum class EffectTypeId : int32_t;

/// One of the two shields: what it did for somebody, how long the player's own holds, and the way to another one.
/// `Boosts/Shield` shows it.
class BattleShieldContext : public RefreshableContext {
    VANTREL_OBJECT(BattleShieldContext)
public:
    BoolProperty Visibility;
    StringProperty Title;
    StringProperty ActionText;
    /// "" where there is no button.
    StringProperty ActionBtnText;
    /// Of the player's own shield of this kind; "" while none holds.
    StringProperty LeftTime;

    /// `description` is the key of a text; without one the text tells whom the shield protects.
    void Set(EffectTypeId type, bool isMe, bool hasButton, const char* description = nullptr);
    void SetEmpty() { Visibility.Set(false); }
    void OnAction();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override { RefreshOnNormalized(user); }
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    EffectTypeId _type{};
};

}
