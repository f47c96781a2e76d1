#include "viewmodel/containers/ContextList.h"

#include "base/Register.h"
#include "core/LogManager.h"
#include "core/MainThread.h"

namespace vantrel {

static constinit Logger Log("ContextList");

VANTREL_TYPE(ContextListBase, Context, "Assets.Core.ViewModel.ContextList", FIELD(CountProperty))

Ref<Context> ContextListBase::Item(int32_t index) const {
    return index >= 0 && index < _list.Count() ? _list[index] : nullptr;
}

Ref<VariableContextBase> ContextListBase::GetItemPlaceholder(int32_t index) {
    if (!_placeholders) _placeholders = Dictionary<int32_t, Ref<VariableContextBase>>::New();
    auto place = _placeholders.GetValueOrDefault(index);
    if (!place) {
        place = New<VariableContext<Context>>(Item(index));
        _placeholders.Add(index, place);
    }
    return place;
}

void ContextListBase::Clear() {
    const auto removed = std::exchange(_list, List<Ref<Context>>::New());
    Remove(removed);
}

void ContextListBase::EnableChildren() {
    for (const auto& context : _list.ToList()) context->Enable();
}

void ContextListBase::DisableChildren() {
    for (const auto& context : _list.ToList()) context->Disable();
}

void ContextListBase::Tell(const Notice<Batch>& notice, Batch contexts) {
    notice.Raise(contexts);
    _onItemsChanged.Raise();
}

void ContextListBase::Remove(const List<Ref<Context>>& contexts) {
    if (contexts.Count() == 0) return;
    for (const auto& context : contexts) context->Disable();
    Tell(Removed, contexts);
    _cache.AddRange(contexts);
}

void ContextListBase::Replace(const List<Ref<Context>>& contexts) {
    const auto old = std::exchange(_list, contexts);
    for (const auto& context : old)
        if (!contexts.Contains(context)) context->Disable();
    for (const auto& context : contexts) context->Enable();
    const int32_t kept = std::min(old.Count(), contexts.Count());
    const auto rest = [kept](const List<Ref<Context>>& list) { return List<Ref<Context>>(list.Span().subspan(kept)); };
    if (contexts.Count() > kept) Tell(Added, rest(contexts));
    Tell(Updated, contexts);
    if (old.Count() > kept) Tell(Removed, rest(old));
    ShowPlaces();
    CountProperty.Set(_list.Count());
}

void ContextListBase::ShowPlaces() {
    if (!_placeholders) return;
    for (const auto& [index, place] : _placeholders.ToList())
        static_cast<VariableContext<Context>&>(*place).SetValue(Item(index));
}

void ContextListBase::WarnOfKinds() {
    Log.Warn("Wrong ContextList usage detected, change context list to DynamicContextList");
}

ContextListBase::Filling::Filling(ContextListBase& list, bool append)
    : _list(list), _runs(!list._running), _next(append ? list._list.Count() : 0), _had(list._list.Count()),
      _added(List<Ref<Context>>::New()), _updated(List<Ref<Context>>::New()) {
    MainThread::CheckCurrent();
    list._running = true;
}

ContextListBase::Filling::~Filling() {
    if (!_runs) return;
    _list._running = false;
    if (_added.Count() > 0) _list._list.RemoveRange(_had, _list._list.Count() - _had);
}

Ref<Context> ContextListBase::Filling::Next(const TypeInfo& type) {
    return _next < _list._list.Count() ? _list._list[_next] : TakeSpare(type);
}

Ref<Context> ContextListBase::Filling::TakeSpare(const TypeInfo& type) {
    for (int32_t i = _list._cache.Count() - 1; i >= 0; --i) {
        if (&_list._cache[i]->GetType() != &type) continue;
        const auto spare = _list._cache[i];
        _list._cache.RemoveAt(i);
        return spare;
    }
    return nullptr;
}

void ContextListBase::Filling::Place(Ref<Context> context) {
    if (_next < _had) {
        const auto old = std::exchange(_list._list[_next], context);
        if (old != context) {
            old->Disable();
            _list._cache.Add(old);
            context->Enable();
        }
        _updated.Add(std::move(context));
    } else {
        _added.Add(context);
        _list._list.Add(std::move(context));
    }
    ++_next;
}

void ContextListBase::Filling::Finish(bool countFirst) {
    auto& contexts = _list._list;
    auto removed = List<Ref<Context>>::New();
    while (contexts.Count() > _next) {
        removed.Add(contexts[contexts.Count() - 1]);
        contexts.RemoveAt(contexts.Count() - 1);
    }
    if (_list._comparison) contexts.Sort(_list._comparison);
    const auto added = std::exchange(_added, List<Ref<Context>>::New());
    _list.ShowPlaces();
    if (countFirst) _list.CountProperty.Set(contexts.Count());
    for (const auto& context : added) context->Enable();
    if (added.Count() > 0) _list.Tell(_list.Added, added);
    if (_updated.Count() > 0) _list.Tell(_list.Updated, _updated);
    _list.Remove(removed);
    _list.CountProperty.Set(contexts.Count());
}

void ContextListBase::Refill(const List<Ref<ITypedContextData>>& datas, const UserReadGuard* user) {
    Filling filling(*this);
    if (!filling) return;
    if (datas) {
        for (const auto& data : datas) {
            const auto& type = data->RelatedContextType();
            auto context = filling.Next(type);
            if (context && &context->GetType() != &type) context = filling.TakeSpare(type);
            if (context)
                data->SetTo(*context, user);
            else
                context = data->MakeContext(user);
            filling.Place(std::move(context));
        }
    }
    filling.Finish(true);
}

}
