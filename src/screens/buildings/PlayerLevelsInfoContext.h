#pragma once

#include "screens/features/OpenedFeatures.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class PlayerLevelInfoDetailsItemContext : public Context {
    VANTREL_OBJECT(PlayerLevelInfoDetailsItemContext)
    StringProperty Name, Description, Picture;

    void Set(const OpenedFeature& feature) {
        Name.Set(feature.Name());
        Description.Set(feature.Description());
        Picture.Set(feature.Picture());
    }
};

/// A row with everything that a player level unlocks.
class PlayerLevelInfoItemContext : public Context {
    VANTREL_OBJECT(PlayerLevelInfoItemContext)
    IntProperty Level;
    BoolProperty IsEarned;
    Child<ContextList<PlayerLevelInfoDetailsItemContext>> Items;

    void Set(const UserReadGuard& user, const List<OpenedFeature>& features);
};

/// The screen with everything that the player levels unlock.
class PlayerLevelsInfoContext : public FormContextBase {
    VANTREL_OBJECT(PlayerLevelsInfoContext)
    Child<ContextList<PlayerLevelInfoItemContext>> Items;
    IntProperty Level;
    /// The index of the row to which the list scrolls when the screen opens. This is the first level that the player
    /// hasn't reached yet. -1 before the first refresh.
    IntProperty ScrollIndex{-1};

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
