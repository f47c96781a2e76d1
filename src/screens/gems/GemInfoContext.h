#pragma once

#include "model/player/SceneObject.h"
#include "screens/forms/RewardStates.h"
#include "screens/rewards/TrophyItemContext.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// A gem of some level, and what it does for which troops.
class GemInfoContext : public SimpleContext {
    VANTREL_OBJECT(GemInfoContext)
    IntProperty TypeId;
    IntProperty Level;
    BoolProperty IsAttack;
    StringProperty Name, Bonus, AffectedTypes;

    void Set(const SceneObjectType& type, int32_t level);
    void Set(const SceneObject& gem) { Set(*gem.Type(), gem.Level()); }
};

/// `PopupType::ActivateGemPopup`: a gem, and perhaps what to do with it.
class ActivateGemState : public Object {
public:
    Ref<SceneObject> Gem;
    String Info;
    String ButtonText;
    Action<> OnClick;
};

class ActivateGemPopupContext : public PopupContext<ActivateGemState> {
    VANTREL_OBJECT(ActivateGemPopupContext)
    Child<GemInfoContext> GemInfo;
    /// A tap leads to them.
    Child<ContextList<TrophyItemContext>> AffectedTroops;
    StringProperty InfoText, ButtonText;

    void Click();

protected:
    bool NullableState() const override { return false; }
    void Set() override;
};

/// A gem that was in a chest. A tap tells more.
class FoundGemContext : public GemInfoContext {
    VANTREL_OBJECT(FoundGemContext)
    void Set(const Ref<SceneObject>& gem);
    void OnClick();

private:
    Ref<SceneObject> _gem;
};

/// What was in a chest of gems. Of several chests it is told how many there are of each kind.
class OpenGemChestPopupContext : public PopupContext<OpenGemChestState> {
    VANTREL_OBJECT(OpenGemChestPopupContext)
    StringProperty InfoText, Summary;
    Child<ContextList<FoundGemContext>> Gems;

    void OpenGemsLab();

protected:
    bool NullableState() const override { return false; }
    void Set() override;
};

}
