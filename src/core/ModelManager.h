#pragma once

#include "base/Object.h"
#include "base/Ref.h"
#include "base/Registry.h"
#include "core/AppModel.h"

/// \file
/// Registers a manager, so that `AppModel` can create it. Use this macro in the source file of the manager, outside of
/// functions:
///
///     VANTREL_MANAGER(Chat, ChatManager, .OnStop = &ChatManager::Clear)
///
/// The first argument is the name in VANTREL_MANAGERS. The others name the methods that are called when the model
/// starts, resumes or stops. AppModel.cpp lists in which order the managers do this. AppModel::Create() throws if a
/// manager with such a method isn't in that list.

namespace vantrel {

template <class T>
struct ManagerSteps {
    Ref<T> (*Make)() = nullptr;  // only needed if the manager has no default constructor
    void (T::*OnInit)() = nullptr;
    void (T::*OnResume)() = nullptr;
    void (T::*OnStop)() = nullptr;
};

enum class ModelStep : uint8_t { Init, Resume, Stop };

/// Describes a manager for `AppModel`.
struct ModelManager {
    ManagerId Id;
    /// Creates the manager and returns its address. `owner` receives the reference that keeps the manager alive.
    void* (*Make)(Ref<Object>& owner);
    void (*Run)(void* manager, ModelStep step);
    bool (*HasStep)(ModelStep step);

    template <class T, const ManagerSteps<T>& Steps>
    static constexpr ModelManager Of(ManagerId id) {
        return {id,
                [](Ref<Object>& owner) -> void* {
                    Ref<T> manager;
                    if constexpr (Steps.Make != nullptr)
                        manager = Steps.Make();
                    else
                        manager = New<T>();
                    owner = manager;
                    return manager.Get();
                },
                [](void* manager, ModelStep step) {
                    const auto method = step == ModelStep::Init     ? Steps.OnInit
                                        : step == ModelStep::Resume ? Steps.OnResume
                                                                    : Steps.OnStop;
                    if (method) (static_cast<T*>(manager)->*method)();
                },
                [](ModelStep step) {
                    return step == ModelStep::Init     ? Steps.OnInit != nullptr
                           : step == ModelStep::Resume ? Steps.OnResume != nullptr
                                                       : Steps.OnStop != nullptr;
                }};
    }
};

}

#define VANTREL_MANAGER(Name, Type, ...)                                                                             \
    static constexpr ::vantrel::ManagerSteps<Type> managerSteps##Name = {__VA_ARGS__};                               \
    static constexpr ::vantrel::ModelManager manager##Name =                                                         \
        ::vantrel::ModelManager::Of<Type, managerSteps##Name>(::vantrel::ManagerId::Name);                           \
    VANTREL_REGISTER(manager##Name)
