#pragma once

#include "screens/controls/QuantitySliders.h"
#include "screens/controls/UserNoteContext.h"
#include "screens/forms/MapStates.h"
#include "viewmodel/FormContext.h"

namespace vantrel {

class TradingPayload;
enum class ResourceTypeId : int32_t;

/// Sends another player a caravan with one resource.
class SendResourcesContext : public FormContext<SendResourcesState> {
    VANTREL_OBJECT(SendResourcesContext)
public:
    SendResourcesContext();

    Child<UserNoteContext> TargetUser;
    /// The resources that the other player has asked for and not yet received. "" if there are none.
    StringProperty Requested;
    StringProperty CaravansCapacity, DeliveryTime;
    /// The number of caravans that the player can still send to the selected player today.
    IntProperty CaravansLeftToday;
    /// The selected resource, as a `ResourceTypeId`.
    IntProperty ResourceType;
    Child<SliderControlBaseContext> Quantity;

    void SelectMoney();
    void SelectUranium();
    void SelectTitanite();
    void OnSendResources();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    vantrel::ResourceTypeId Type() const { return vantrel::ResourceTypeId{ResourceType.Value()}; }
    void Select(vantrel::ResourceTypeId type);
    void SelectAmount(const UserReadGuard& user);
    /// Returns the largest amount of the selected resource that the player can send.
    int32_t GetLimit(const UserReadGuard& user) const;
    Ref<TradingPayload> GetPayload(const UserReadGuard& user) const;
    void ShowTime(int32_t);
    void OnSent();

    const Action<int32_t> _onQuantity{this, &SendResourcesContext::ShowTime};
};

}
