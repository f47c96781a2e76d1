#pragma once

#include "screens/troops/training/UnitBuyingContexts.h"
#include "screens/troops/training/UnitParametersContext.h"
#include "screens/troops/training/UnitRankContext.h"
#include "screens/troops/training/UnitRequiredObjectsContext.h"
#include "viewmodel/FormContext.h"

namespace vantrel {

/// The description of a troop type, with links to the technologies that unlock or improve it.
class UnitDescriptionContext : public Context {
    VANTREL_OBJECT(UnitDescriptionContext)
public:
    /// The id of the type in `StaticData`.
    IntProperty CurrentId;
    /// The category of the troops, as a `TroopCategory`.
    IntProperty TroopCategoryId;
    StringProperty TroopType, UnitPurpose, FullDescription;
    /// The current and the highest level of the technology that improves these troops, for example "3/10".
    StringProperty Level;
    /// Shows the button that opens the technology that improves these troops. The button is hidden if the player can't
    /// raise this technology now.
    BoolProperty ShowOpenTechButton;
    /// Shows the button that opens the technology tree at a technology that these troops require.
    BoolProperty UpgradeButtonVisible;
    Child<ContextList<UnitParameterContext>> AbilitiesDescriptions;

    void Set(const UserReadGuard& user, const Ref<const SceneObjectType>& type, TroopsOwnerType owner);
    void OnOpenTechnology();
    void OnOpenScientificCenter();

private:
    Ref<SceneObject> _technology;
    int32_t _requiredTechnologyId = 0;
};

/// The screen with all information about a troop type. If the troops are available, the player can also train or buy
/// them here.
class UnitInfoContext : public FormContext<UnitInfoState> {
    VANTREL_OBJECT(UnitInfoContext)
public:
    Child<UnitDescriptionContext> DescriptionContext;
    Child<UnitParametersContext> ParametersContext;
    Child<UnitRequiredObjectsContext> RequiredObjectsContext;
    Child<UnitRankContext> RankInfoContext;
    Child<UnitInfoDefaultContext> DefaultContext;
    Child<UnitInfoBlackMarketContext> BlackMarketContext;
    BoolProperty ShowDefaultContext, ShowBlackMarketContext;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
