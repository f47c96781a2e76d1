#pragma once

#include "engine/resources/BuiltIn.h"
#include "view/resources/BundleManager.h"

namespace vantrel {

/// Loads a sprite, a texture or a template for a view. Looks for it in bundles and then among the resources that come
/// with the program. Loads only one thing at a time.
template <class T>
class AwaitedContent {
public:
    using LoadedAction = BundleManager::LoadedAction<T>;

    ~AwaitedContent() { Forget(); }

    /// Loads the first of these names that exists. Calls `onLoaded` when it is loaded, possibly immediately. With
    /// `isUrgent`, its bundle is downloaded before other bundles. Returns false if none of the names exists.
    bool Ask(const List<String>& names, bool isUrgent, const LoadedAction& onLoaded) {
        Forget();
        const auto search = New<Search>();
        _search = search;
        search->names = names;
        search->isUrgent = isUrgent;
        search->onLoaded = onLoaded;
        return search->LoadNext();
    }
    bool Ask(const String& name, bool isUrgent, const LoadedAction& onLoaded) {
        return Ask(List<String>{name}, isUrgent, onLoaded);
    }
    /// Stops waiting until `Resume` is called. Use this while the view is hidden.
    void Pause() const {
        if (_search) _search->Pause();
    }
    void Resume() {
        Pause();  // otherwise it would wait twice
        if (const auto search = _search; IsWaiting()) search->LoadNext();
    }
    void Forget() {
        Pause();
        _search = nullptr;
    }
    bool IsWaiting() const noexcept { return _search && _search->isWaiting; }

private:
    struct Search : Object {
        List<String> names;
        int32_t next = 0;
        bool isUrgent = false;
        bool isWaiting = false;
        LoadedAction onLoaded;

        /// Loads the first of the remaining names that exists. Returns false if none exists.
        bool LoadNext() {
            const auto bundles = BundleManager::Current();
            for (; next < names.Count(); ++next) {
                if (bundles && bundles->CanGetBundleFor<T>(names[next])) {
                    isWaiting = true;
                    bundles->GetOrWait<T>(names[next], isUrgent, {this, &Search::OnLoaded}, {this, &Search::OnError});
                    break;
                }
                if (LoadFromProgram()) break;
            }
            return next < names.Count();
        }
        /// Looks for the name among the resources that come with the program. Returns false if there is none, or if the
        /// name isn't a valid path. Names of portraits and flags can be invalid, because they come from other players.
        bool LoadFromProgram() {
            try {
                CheckResourcePath(names[next]);
            } catch (const ArgumentException&) {
                return false;
            }
            const auto resource = BuiltIn::Load<T>(names[next]);
            if (resource) onLoaded(resource);
            return static_cast<bool>(resource);
        }
        void OnLoaded(const Link<T>& content) {
            isWaiting = false;
            onLoaded(content);
        }
        /// Called when the bundle can't be loaded. Looks for the name among the resources of the program, and then
        /// tries the next name.
        void OnError(const String&) {
            Pause();
            isWaiting = false;
            if (LoadFromProgram()) return;
            ++next;
            LoadNext();
        }
        void Pause() {
            if (const auto bundles = isWaiting ? BundleManager::Current() : nullptr)
                bundles->template UnsubscribeLoading<T>(names[next], {this, &Search::OnLoaded},
                                                        {this, &Search::OnError});
        }
    };
    Ref<Search> _search;
};

}
