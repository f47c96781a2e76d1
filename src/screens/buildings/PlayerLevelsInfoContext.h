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

/// A row with everything that a player level unlocks.
class PlayerLevelInfoItemContext : public SimpleContext {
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
    /// When the screen opens, the list scrolls to this row: the next level that unlocks something. -1 until the row is
    /// known.
    IntProperty ScrollIndex{-1};

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
