#include "viewmodel/containers/ContextList.h"

#include "base/Register.h"
#include "core/LogManager.h"
#include "core/MainThread.h"

namespace vantrel {

static constinit Logger Log("ContextList");

VANTREL_TYPE(ContextListBase, Context, FIELD(CountProperty))

Ref<Context> ContextListBase::Item(int32_t index) const {
    return index >= 0 && index < _list.Count() ? _list[index] : nullptr;
}

/// Returns an object that always contains the item at this index, also after the list has changed.
Ref<VariableContextBase> ContextListBase::GetItemPlaceholder(int32_t index) {
    if (!_placeholders) _placeholders = Dictionary<int32_t, Ref<VariableContextBase>>::New();
    auto placeholder = _placeholders.GetValueOrDefault(index);
    if (!placeholder) {
        placeholder = New<VariableContext<Context>>(Item(index));
        _placeholders.Add(index, placeholder);
    }
    return placeholder;
}

void ContextListBase::EnableChildren() {
    for (const auto& context : _list.ToList()) context->Enable();
}

void ContextListBase::DisableChildren() {
    for (const auto& context : _list.ToList()) context->Disable();
}

/// Replaces the items and reports which ones were added, updated or removed. Disables the contexts of `removedRows`.
void ContextListBase::Show(std::vector<Row> rows, List<Ref<Context>> contexts, const std::vector<Row>& removedRows) {
    _rows = std::move(rows);
    const auto oldItems = std::exchange(_list, std::move(contexts));
    const auto newItems = _list;
    UpdatePlaceholders();
    for (const auto& row : removedRows)
        // The context is null if a new row still uses it.
        if (row.Context) row.Context->Disable();
    if (Enabled())
        for (const auto& context : newItems) context->Enable();
    // Each index has a view. If the index existed before, its view stays and only gets the new context. So these
    // contexts are reported as updated, even if they are new.
    const int32_t commonCount = std::min(oldItems.Count(), newItems.Count());
    const auto raise = [this](const Notice<Batch>& notice, std::span<const Ref<Context>> items) {
        if (items.empty()) return;
        notice.Raise(List<Ref<Context>>(items));
        _onItemsChanged.Raise();
    };
    raise(Added, newItems.Span().subspan(commonCount));
    raise(Updated, newItems.Span().first(commonCount));
    raise(Removed, oldItems.Span().subspan(commonCount));
    // Set the count last. Its subscribers can create a view of the list, which then shows all items. If `Added` were
    // raised afterwards, the view would show them twice.
    CountProperty.Set(_list.Count());
}

void ContextListBase::Replace(const List<Ref<Context>>& contexts) {
    std::vector<Row> rows;
    for (const auto& context : contexts) rows.push_back({context, {}});
    auto removedRows = _rows;
    std::erase_if(removedRows, [&](const Row& row) { return contexts.Contains(row.Context); });
    Show(std::move(rows), contexts, removedRows);
}

void ContextListBase::UpdatePlaceholders() {
    if (!_placeholders) return;
    for (const auto& [index, place] : _placeholders.ToList())
        static_cast<VariableContext<Context>&>(*place).SetValue(Item(index));
}

/// Calls `fill`, which adds one row. If it throws, only this row is missing in the list.
void ContextListBase::FillRow(const Action<>& fill) {
    try {
        fill();
    } catch (...) {
        // The same row can fail at each refresh, so don't log the same error again.
        const auto error = ExceptionRef::Current();
        const auto lastFailure = std::exchange(_failure, error->Message());
        if (lastFailure != _failure)
            Log.ErrorFormat(error, "A row was left out: {0}", _failure);
    }
}

/// Begins to fill the list. With `append`, adds rows to the existing ones. While a row is being filled, it may try to
/// fill the same list again. The second `Filling` then does nothing and converts to false, so that its caller stops.
ContextListBase::Filling::Filling(ContextListBase& list, bool append) : _list(list), _canFill(!list._isFilling) {
    MainThread::CheckCurrent();
    if (!_canFill) return;
    list._isFilling = true;
    // With `append`, the existing rows stay. Otherwise new rows replace them and can take over their contexts.
    if (append)
        _rows = list._rows;
    else
        _oldRows = list._rows;
}

ContextListBase::Filling::~Filling() {
    if (_canFill) _list._isFilling = false;
}

Ref<Context> ContextListBase::Filling::TakeOldContextAt(size_t index, const RowKey& key,
                                                        const Func<bool(const Context&)>& fits) {
    auto& row = _oldRows[index];
    // The context is null if another row has already taken it.
    if (!row.Context || !(row.Key == key) || !fits(*row.Context)) return nullptr;
    return std::exchange(row.Context, nullptr);
}

/// Looks at the same index first, because the order of the items rarely changes.
Ref<Context> ContextListBase::Filling::FindOldContext(const RowKey& key, const Func<bool(const Context&)>& fits) {
    // The new row will be added to the end of `_rows`, so its index is `_rows.size()`.
    if (_rows.size() < _oldRows.size())
        if (auto context = TakeOldContextAt(_rows.size(), key, fits)) return context;
    // Without a key, an item can't be found at another index.
    if (!key) return nullptr;
    if (_oldIndices.empty())
        for (size_t i = 0; i < _oldRows.size(); ++i) _oldIndices.emplace(_oldRows[i].Key, i);
    for (auto [match, end] = _oldIndices.equal_range(key); match != end; ++match)
        if (auto context = TakeOldContextAt(match->second, key, fits)) return context;
    return nullptr;
}

void ContextListBase::Filling::Add(Ref<Context> context, RowKey key) {
    _rows.push_back({std::move(context), std::move(key)});
}

/// Puts the new rows into the list. If they replace the existing rows, they are sorted by the comparison of the list.
/// With `append`, they are added at the end without sorting, because the existing rows don't change.
void ContextListBase::Filling::Finish() {
    // `keptCount` is the number of existing rows that stay. With `append`, all of them stay: `_rows` begins with them,
    // and `_oldRows` is empty. Without `append`, they are in `_oldRows`, and none stays.
    const size_t keptCount = _oldRows.empty() ? _list._rows.size() : 0;
    auto contexts = keptCount ? _list._list.ToList() : List<Ref<Context>>::New();
    for (size_t i = keptCount; i < _rows.size(); ++i) contexts.Add(_rows[i].Context);
    if (_list._comparison && !keptCount) contexts.Sort(_list._comparison);
    _list.Show(std::move(_rows), std::move(contexts), _oldRows);
}

/// Fills the list with data objects of different types. Each type has its own class of contexts.
void ContextListBase::Refill(const List<Ref<ITypedContextData>>& values, const UserReadGuard* user) {
    Filling filling(*this);
    if (!filling) return;
    if (values) {
        for (const auto& data : values) {
            FillRow([&] {
                const auto& type = data->RelatedContextType();
                // The data objects have no keys, so find the context by its index. It can only be used again if it
                // belongs to the right class.
                auto context = filling.FindOldContext({}, [&](const Context& row) { return &row.GetType() == &type; });
                if (context)
                    data->SetTo(*context, user);
                else
                    context = data->MakeContext(user);
                filling.Add(std::move(context), {});
            });
        }
    }
    filling.Finish();
}

}
