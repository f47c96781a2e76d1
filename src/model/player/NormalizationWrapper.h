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

/// Two events with the same key are one that comes again. Without a kind it stands for all of its subject's.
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

/// How far the player's state is advanced.
class NormalizationWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnNormalized{"OnNormalized"};

    DateTime Time() const;
};

/// Also keeps what the engine remembers of this state from one run to the next.
class NormalizationWrapper : public NormalizationWrapperReadOnly {
public:
    explicit NormalizationWrapper(UserWrapper& owner);
    ~NormalizationWrapper() override;

    void SetTime(DateTime time);

    // What `Light` normalizations change. Whatever else the player gets or pays meanwhile is kept.
    void Save();
    void Restore();
    /// Before and after each `Light` normalization.
    void KeepOtherChanges();
    void NoteEstimate();

    /// An event that fails, or that comes again unchanged, would come for ever. Its subject is left to the server,
    /// whose state is asked for.
    void Drop(const INEvent& event, const ExceptionRef& failure);
    bool IsDropped(const INEvent& event) const;
    /// For sources, which go on with what comes next.
    bool IsDropped(const Object* subject) const {
        return _dropped.Count() > 0 && _dropped.Contains(NEventKey(subject));
    }
    void UpdateOnFullUserRefresh() override { _dropped.Clear(); }
    /// Logs a failure that may come with each run only once, and asks the server for its state.
    void Report(const String& what, const ExceptionRef& failure);

    /// For events that change what can be bought. That is found out once, at the end of the run.
    void SetBuyingChanged() noexcept { _buyingChanged = true; }
    bool TakeBuyingChanged() noexcept { return std::exchange(_buyingChanged, false); }

private:
    /// Of the account, or of what is stored in a building.
    struct SavedResources {
        static constexpr bool IsPlainMemory = true;
        Ref<SceneObject> Building;
        Ref<Resources> Saved;
        Ref<Resources> Estimate;

        Ref<Resources> Current(const NormalizationWrapper& owner) const;
    };

    DateTime _savedTime;
    List<SavedResources> _saved = List<SavedResources>::New();
    HashSet<NEventKey> _dropped = HashSet<NEventKey>::New();
    HashSet<String> _reported = HashSet<String>::New();
    bool _buyingChanged = false;
};

}
