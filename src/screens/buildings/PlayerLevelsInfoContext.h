#pragma once

#include "screens/features/OpenedFeatures.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class PlayerLevelInfoDetailsItemContext : public SimpleContext {
    VANTREL_OBJECT(PlayerLevelInfoDetailsItemContext)
    StringProperty Name, Description, Picture;

    void Set(const OpenedFeature& feature) {
        Name.Set(feature.Name());
        Description.Set(feature.Description());
        Picture.Set(feature.Picture());
    }
};

/// All that the player gets with one level.
class PlayerLevelInfoItemContext : public SimpleContext {
    VANTREL_OBJECT(PlayerLevelInfoItemContext)
    IntProperty Level;
    BoolProperty IsEarned;
    Child<ContextList<PlayerLevelInfoDetailsItemContext>> Items;

    void Set(const UserReadGuard& user, const List<OpenedFeature>& features);
};

/// What the player's levels open.
class PlayerLevelsInfoContext : public FormContextBase {
    VANTREL_OBJECT(PlayerLevelsInfoContext)
    Child<ContextList<PlayerLevelInfoItemContext>> Items;
    IntProperty Level;
    /// The next one, for the beginning.
    IntProperty ScrollIndex{-1};

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
