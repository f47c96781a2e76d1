#pragma once

#include <optional>
#include <variant>

#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

/// The key by which a list recognizes an item, so that the item keeps its row. Empty if the item has no key.
class RowKey {
public:
    RowKey() = default;

    /// Returns `TRow::KeyOf(data)` if the row has this function. Otherwise returns the item's `Id`. Numbers and strings
    /// are their own keys.
    template <class TRow, class Data>
    static RowKey Of(const Data& data) {
        if constexpr (requires { TRow::KeyOf(data); })
            return From(TRow::KeyOf(data));
        else
            return From(data);
    }

    explicit operator bool() const noexcept { return _id.index() != 0; }
    friend bool operator==(const RowKey& a, const RowKey& b) noexcept { return a._id == b._id; }

    struct Hash {
        size_t operator()(const RowKey& key) const noexcept { return std::hash<Id>()(key._id); }
    };

private:
    using Id = std::variant<std::monostate, int64_t, String>;

    explicit RowKey(Id id) : _id(std::move(id)) {}

    template <class T>
    static RowKey From(const T& item) {
        if constexpr (std::is_integral_v<T> || std::is_enum_v<T>)
            return RowKey(static_cast<int64_t>(item));
        else if constexpr (std::is_same_v<T, String>)
            return item.IsNull() ? RowKey() : RowKey(item);
        else
            return RowKey();
    }
    template <class T>
    static RowKey From(const std::optional<T>& item) {
        return item ? From(*item) : RowKey();
    }
    template <class T>
    static RowKey From(const Ref<T>& item) {
        static_assert(sizeof(T) > 0, "Include the item's header: its Id is asked for");
        if (!item) return {};
        if constexpr (requires { item->Id(); })
            return From(item->Id());
        else if constexpr (requires { item->Id; })
            return From(item->Id);
        else
            return {};
    }

    Id _id;
};

}
