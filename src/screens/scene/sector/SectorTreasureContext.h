#pragma once

#include "base/List.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class Resources;
enum class ResourceTypeId : int32_t;

/// Boxes with the same resource that lie in the base. A tap opens one of them.
class SectorTreasureContext : public SimpleContext {
    VANTREL_OBJECT(SectorTreasureContext)
public:
    BoolProperty IsThere;
    /// The number of boxes. "" if there is only one.
    StringProperty Count;
    // The content of the opened box, which is shown after a tap.
    StringProperty ClickerTextValue;
    /// Starts the animation of the content. To start the animation again, the value changes to false and then to true.
    BoolProperty ClickerAnimationTrigger;
    /// Starts the animation for full stores, which have no room for the content of the box. To start the animation
    /// again, the value changes to false and then to true.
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
