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

/// Identifies an event. If two events have equal keys, the second one is a repetition of the first. A key without a
/// `Kind` stands for all events of its subject. Drop() uses such keys to ignore all of them.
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

/// Contains the time up to which the player's state has been advanced.
class NormalizationWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnNormalized{"OnNormalized"};

    DateTime Time() const;
};

/// Changes the time up to which the player's state has been advanced. Also stores what the normalizer has to remember
/// between two runs.
class NormalizationWrapper : public NormalizationWrapperReadOnly {
public:
    explicit NormalizationWrapper(UserWrapper& owner);
    ~NormalizationWrapper() override;

    void SetTime(DateTime time);

    // A normalization advances the player's state to the current time. While the server hasn't answered an action yet,
    // a `Light` normalization only estimates the resources. Save() stores the exact values before that, and Restore()
    // sets them back. Resources that the player receives or pays in between are kept.
    void Save();
    void Restore();
    /// Call KeepOtherChanges() before each `Light` normalization, and RememberEstimate() after it. This way, the client
    /// notices what the player has received or paid between two estimates.
    void KeepOtherChanges();
    void RememberEstimate();

    /// Ignores an event from now on, because it has failed or has occurred repeatedly. Otherwise it would occur
    /// forever. Also requests the complete state from the server, which will have processed the event.
    void Drop(const INEvent& event, const ExceptionRef& failure);
    bool IsDropped(const INEvent& event) const;
    /// Returns true if all events of this subject are ignored. Event sources use this to continue with their next
    /// event.
    bool IsDropped(const Object* subject) const {
        return _dropped.Count() > 0 && _dropped.Contains(NEventKey(subject));
    }
    void UpdateOnFullUserRefresh() override { _dropped.Clear(); }
    /// Logs a failure and requests the complete state from the server. Does nothing if this failure was already
    /// reported.
    void Report(const String& what, const ExceptionRef& failure);

    /// Call this in events that influence what the player can buy. The `BuyingWrapper` is then updated once, after the
    /// last event that is due.
    void SetBuyingChanged() noexcept { _buyingChanged = true; }
    bool TakeBuyingChanged() noexcept { return std::exchange(_buyingChanged, false); }

private:
    /// The exact resources of the player's account, or of the storage of one building, while `Light` normalizations
    /// only estimate them.
    struct SavedResources {
        static constexpr bool IsPlainMemory = true;
        Ref<SceneObject> Building;
        Ref<Resources> Exact;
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
