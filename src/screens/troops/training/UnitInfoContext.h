#pragma once

#include "screens/troops/training/UnitBuyingContexts.h"
#include "screens/troops/training/UnitParametersContext.h"
#include "screens/troops/training/UnitRankContext.h"
#include "screens/troops/training/UnitRequiredObjectsContext.h"
#include "viewmodel/FormContext.h"

namespace vantrel {

/// What a kind of troops is, and the way to the technologies about it.
class UnitDescriptionContext : public SimpleContext {
    VANTREL_OBJECT(UnitDescriptionContext)
public:
    /// A place in `StaticData`.
    IntProperty CurrentId;
    /// A `TroopCategory`
    IntProperty TroopCategoryId;
    StringProperty TroopType, UnitPurpose, FullDescription;
    /// "3/10": of the technology that improves them.
    StringProperty Level;
    /// It has further levels.
    BoolProperty ShowOpenTechButton;
    /// Some technology has to be researched for them.
    BoolProperty UpgradeButtonVisible;
    Child<ContextList<UnitParameterContext>> AbilitiesDescriptions;

    void Set(const UserReadGuard& user, const Ref<const SceneObjectType>& type, TroopsOwnerType owner);
    void OnOpenTechnology();
    void OnOpenScientificCenter();

private:
    Ref<SceneObject> _technology;
    int32_t _requiredTechnologyId = 0;
};

/// All about a kind of troops. Where they can be had, the player gets them here.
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
