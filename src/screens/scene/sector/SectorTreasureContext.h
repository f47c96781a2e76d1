#pragma once

#include "base/List.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class Resources;
enum class ResourceTypeId : int32_t;

/// Boxes with the same resource that lie in the base. A tap opens one of them.
class SectorTreasureContext : public Context {
    VANTREL_OBJECT(SectorTreasureContext)
public:
    BoolProperty IsThere;
    /// The number of boxes. "" if there is only one.
    StringProperty Count;
    /// The content of the last opened box, for example "+500".
    StringProperty ClickerTextValue;
    /// Starts the animation that shows `ClickerTextValue`. It starts each time this value changes from false to true.
    BoolProperty ClickerAnimationTrigger;
    /// Shows for a moment that the player's storage has no room for the content of the box. The message appears each
    /// time this value changes from false to true.
    BoolProperty StoresFullTrigger;

    explicit SectorTreasureContext(ResourceTypeId typeId = {}) : _resourceType(typeId) {}
    /// Shows the boxes. Each element of `boxes` contains the resources of one box.
    void Set(const List<Ref<Resources>>& boxes);
    void Click();

private:
    void Open();

    const ResourceTypeId _resourceType;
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
