#pragma once

#include "base/List.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class Resources;
enum class ResourceTypeId : int32_t;

/// Boxes of one resource that lie in the sector. A tap opens one.
class SectorTreasureContext : public SimpleContext {
    VANTREL_OBJECT(SectorTreasureContext)
public:
    BoolProperty IsThere;
    /// "" for a single one.
    StringProperty Count;
    // What was in it.
    StringProperty ClickerTextValue;
    /// Goes off and on again to show that.
    BoolProperty ClickerAnimationTrigger;
    /// Becomes false and then true when the player taps a box that doesn't fit into the stores.
    BoolProperty StoresFullTrigger;

    explicit SectorTreasureContext(ResourceTypeId typeId = {}) : _typeId(typeId) {}
    /// All boxes that lie there.
    void Set(const List<Ref<Resources>>& boxes);
    void Click();

private:
    void Open();

    const ResourceTypeId _typeId;
    Ref<Resources> _box;
};

class SectorTreasuresContext : public RefreshableContext {
    VANTREL_OBJECT(SectorTreasuresContext)
public:
    Child<SectorTreasureContext> Money, Titanite, Uranium;

    SectorTreasuresContext();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
