#pragma once

#include "base/Object.h"
#include "base/Ref.h"
#include "core/AppModel.h"

/// \file
/// Brings a manager into `AppModel`. For its source file only, outside of functions:
///
///     VANTREL_MANAGER(Chat, ChatManager, .OnStop = &ChatManager::Clear)
///
/// The name is the one in `VANTREL_MANAGERS`. The steps that follow are those the manager takes part in; their order
/// among the managers stands in AppModel.cpp, and `AppModel::Create` throws when a step is missing there.

namespace vantrel {

template <class T>
struct ManagerSteps {
    Ref<T> (*Make)() = nullptr;  // for a manager without a default constructor
    void (T::*OnInit)() = nullptr;
    void (T::*OnResume)() = nullptr;
    void (T::*OnStop)() = nullptr;
};

enum class ModelStep : uint8_t { Init, Resume, Stop };

/// A manager as the model's root knows it.
struct ModelManager {
    ManagerId Id;
    /// Gives the manager as its own type, and as the object to hold.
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

/// The linker gathers these pointers from all sources.
#define VANTREL_MANAGER(Name, Type, ...)                                                                             \
    static constexpr ::vantrel::ManagerSteps<Type> managerSteps##Name = {__VA_ARGS__};                               \
    static constexpr ::vantrel::ModelManager manager##Name =                                                         \
        ::vantrel::ModelManager::Of<Type, managerSteps##Name>(::vantrel::ManagerId::Name);                           \
    [[gnu::section("vantrel_managers"), gnu::used]] static const ::vantrel::ModelManager* const managerEntry##Name = \
        &manager##Name;
