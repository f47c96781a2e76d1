#pragma once

#include "engine/resources/BuiltIn.h"
#include "view/resources/BundleManager.h"

namespace vantrel {

/// One thing of a bundle at a time for a view: a sprite, a texture. What no bundle has may come with the program.
template <class T>
class AwaitedContent {
public:
    /// Calls back once it is there, maybe now. False when nobody has it.
    bool Ask(const String& name, bool rise, BundleManager::LoadedAction<T> onLoaded) {
        Forget();
        const auto bundles = BundleManager::Current();
        if (bundles && bundles->CanGetBundleFor<T>(name)) {
            if (!bundles->IsResourceLoaded<T>(name)) _name = name;
            _rise = rise;
            _onLoaded = std::move(onLoaded);
            bundles->GetOrWait<T>(name, rise, _onLoaded);
            return true;
        }
        const auto own = BuiltIn::Load<T>(name);
        if (own) onLoaded(own);
        return static_cast<bool>(own);
    }
    /// Until `Resume`, as while its view is hidden.
    void Pause() const {
        if (const auto bundles = IsWaiting() ? BundleManager::Current() : nullptr)
            bundles->template UnsubscribeLoading<T>(_name, _onLoaded);
    }
    void Resume() {
        if (IsWaiting()) Ask(String(_name), _rise, _onLoaded);
    }
    void Forget() {
        Pause();
        _name = nullptr;
    }
    /// It is there.
    void Arrived() noexcept { _name = nullptr; }
    bool IsWaiting() const noexcept { return !_name.IsNull(); }

private:
    String _name;
    bool _rise = false;
    BundleManager::LoadedAction<T> _onLoaded;
};

}
