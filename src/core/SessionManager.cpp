/*
 * Keeps a reference to each session field in one list behind a mutex, and resets them all
 * together.
 */
#include "core/SessionManager.h"

#include "base/List.h"

namespace vantrel {

namespace {

struct SessionFields {
    std::mutex Mutex;
    List<Ref<ISessionField>> All = List<Ref<ISessionField>>::New();
};
SessionFields& Fields() {
    static auto& fields = *new SessionFields();
    return fields;
}

}

void SessionManager::Keep(Ref<ISessionField> field) {
    const std::lock_guard lock(Fields().Mutex);
    Fields().All.Add(std::move(field));
}

void SessionManager::Reset() {
    List<Ref<ISessionField>> all;
    {
        const std::lock_guard lock(Fields().Mutex);
        // Resetting works on a copy after the lock is released, because destroying an old value
        // may run code that calls Keep().
        all = Fields().All.Clone();
    }
    for (const auto& field : all) field->Reset();
}

}
