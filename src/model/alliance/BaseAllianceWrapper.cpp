/*
 * Stores the alliance in a wrapper before passing it on to the nested ones, and clears in the same
 * order.
 */
#include "model/alliance/BaseAllianceWrapper.h"

#include "model/alliance/Alliance.h"

namespace vantrel {

void BaseAllianceWrapper::Initialize(const Ref<vantrel::Alliance>& alliance) {
    _alliance = alliance;
    if (!_nested) return;
    for (const auto& child : _nested) child->Initialize(alliance);
}

void BaseAllianceWrapper::Clear() {
    _alliance = nullptr;
    if (!_nested) return;
    for (const auto& child : _nested) child->Clear();
}

// A child added after Initialize() doesn't receive the alliance until the next call.
void BaseAllianceWrapper::AddNested(const Ref<BaseAllianceWrapper>& child) {
    if (!_nested) _nested = List<Ref<BaseAllianceWrapper>>::New();
    _nested.Add(child);
}

}
