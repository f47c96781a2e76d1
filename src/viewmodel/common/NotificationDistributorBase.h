#pragma once


#include "base/Action.h"
#include "base/Dictionary.h"
#include "base/TypeInfo.h"
#include "model/messages/BaseNotification.h"

namespace vantrel {

/// Hands each of the player's notifications to the method for its kind, which a distributor names in its constructor:
///
///     On(&VantrelNotificationDistributor::OnUnitArrived);  // void OnUnitArrived(const UserReadGuard&, const UnitArrivedNotification&)
///
/// One whose kind has none goes to that for its base, if there is one.
class NotificationDistributorBase : public Object {
public:
    void Distribute(const UserReadGuard& user, const Ref<BaseNotification>& notification) const;

protected:
    template <class TDistributor, class TNotification>
    void On(void (TDistributor::*method)(const UserReadGuard&, const TNotification&)) {
        Add(TNotification::ThisType, [this, method](const UserReadGuard& user, const BaseNotification& notification) {
            (static_cast<TDistributor*>(this)->*method)(user, static_cast<const TNotification&>(notification));
        });
    }

private:
    using Handler = Action<const UserReadGuard&, const BaseNotification&>;
    void Add(const TypeInfo& type, Handler handler);

    Dictionary<const TypeInfo*, Handler> _handlers = Dictionary<const TypeInfo*, Handler>::New();
};

}
