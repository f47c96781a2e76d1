#pragma once

#include "model/player/SceneObject.h"
#include "screens/forms/RewardStates.h"
#include "screens/rewards/TrophyItemContext.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/ToOpen.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// Shows a gem with its level, its bonus and the affected troops.
class GemInfoContext : public Context {
    VANTREL_OBJECT(GemInfoContext)
    IntProperty TypeId;
    IntProperty Level;
    BoolProperty IsAttack;
    StringProperty Name, Bonus, AffectedTypes;

    void Set(const SceneObjectType& type, int32_t level);
    void Set(const SceneObject& gem) { Set(*gem.Type(), gem.Level()); }
};

/// Opens the popup that shows a gem and can have a button for an action.
class ActivateGemState : public StateFor<PopupType::ActivateGemPopup> {
public:
    Ref<SceneObject> Gem;
    String Info;
    String ButtonText;
    Action<> OnClick;
};

class ActivateGemPopupContext : public PopupContext<ActivateGemState> {
    VANTREL_OBJECT(ActivateGemPopupContext)
    Child<GemInfoContext> GemInfo;
    /// A tap on a troop type shows its description.
    Child<ContextList<TrophyItemContext>> AffectedTroops;
    StringProperty InfoText, ButtonText;

    void Click();

protected:
    bool NullableState() const override { return false; }
    void Set() override;
};

/// A gem from a chest. A tap shows its details.
class FoundGemContext : public GemInfoContext {
    VANTREL_OBJECT(FoundGemContext)
    void Set(const Ref<SceneObject>& gem);
    void OnClick();

private:
    Ref<SceneObject> _gem;
};

/// Shows the gems from one or several chests. For several chests, the gems are summed up by type.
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
