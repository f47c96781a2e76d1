#pragma once

#include <typeinfo>
#include <utility>

#include "base/HashSet.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"
#include "model/player/INormalizable.h"

namespace vantrel {

class ExceptionRef;
class Resources;
class SceneObject;

/// Identifies an event, so that the client notices if the same event occurs again. `Cause.Subject` is the object that
/// the event is about, such as a building that is being built. A key without a `Kind` stands for all events of this
/// object. Drop() uses such keys.
struct NEventKey {
    static constexpr bool IsPlainMemory = true;
    const std::type_info* Kind = nullptr;
    NEventCause Cause;

    NEventKey() noexcept = default;
    explicit NEventKey(const INEvent& event) noexcept : Kind(&typeid(event)), Cause(event.Cause()) {}
    explicit NEventKey(const Object* subject) noexcept : Cause{subject, {}} {}
    bool operator==(const NEventKey&) const = default;
    int32_t GetHashCode() const noexcept;
};

/// A normalization applies what has happened since the previous one, such as the production and finished buildings.
/// This class stores what the normalizer must remember between two normalizations: the time, the exact resources while
/// the client only estimates them, and the events to ignore.
class NormalizationWrapper : public FeatureWrapper {
public:
    explicit NormalizationWrapper(UserWrapper& owner);
    ~NormalizationWrapper() override;

    const UserEvent<> OnNormalized{"OnNormalized"};

    /// Returns the time of the last normalization.
    DateTime Time() const;
    void SetTime(DateTime time);

    // While the server hasn't answered an action of the player, each normalization is `Light`: it only estimates the
    // resources. Save() stores the exact resources before the first estimate. After the answer, Restore() replaces the
    // estimate by the exact resources, plus what the player has received or paid meanwhile.
    void Save();
    void Restore();
    /// Call KeepOtherChanges() before each `Light` normalization, and RememberEstimate() after it. If the resources
    /// have changed between the two normalizations, the player has received or paid something. KeepOtherChanges() adds
    /// this difference to the exact resources, so that Restore() doesn't lose it.
    void KeepOtherChanges();
    void RememberEstimate();

    /// Ignores this event and all other events about the same object from now on. Call this if the event has failed, or
    /// if it occurs again after it was processed. Otherwise the client would process it forever. Also requests the
    /// complete state from the server, because the client's state lacks the result of the event.
    void Drop(const INEvent& event, const ExceptionRef& failure);
    bool IsDropped(const INEvent& event) const;
    /// Returns true if Drop() was called for an event about this object. A function that searches for the next event
    /// must skip such an object. Otherwise it would never find the events of other objects.
    bool IsDropped(const Object* subject) const {
        return _dropped.Count() > 0 && _dropped.Contains(NEventKey(subject));
    }
    void UpdateOnFullUserRefresh() override { _dropped.Clear(); }
    /// Logs a failure and requests the complete state from the server. Does nothing if this failure was already
    /// reported.
    void Report(const String& what, const ExceptionRef& failure);

    /// Call this after a change that influences what the player can buy. The next normalization then updates the
    /// `BuyingWrapper`, once for all such changes.
    void SetBuyingChanged() noexcept { _buyingChanged = true; }
    bool TakeBuyingChanged() noexcept { return std::exchange(_buyingChanged, false); }

private:
    /// The resources of the player, or of the own storage of one building. `Building` is null for the resources of the
    /// player.
    struct SavedResources {
        static constexpr bool IsPlainMemory = true;
        Ref<SceneObject> Building;
        Ref<Resources> Exact;     // the resources before the first estimate
        Ref<Resources> Estimate;  // the result of the last `Light` normalization

        Ref<Resources> Current(const NormalizationWrapper& owner) const;
    };

    DateTime _savedTime;
    List<SavedResources> _saved = List<SavedResources>::New();
    HashSet<NEventKey> _dropped = HashSet<NEventKey>::New();
    HashSet<String> _reported = HashSet<String>::New();
    bool _buyingChanged = false;
};

}
