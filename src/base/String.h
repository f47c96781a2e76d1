#pragma once

#include <atomic>
#include <compare>
#include <cstdint>
#include <functional>
#include <initializer_list>
#include <string>
#include <string_view>

#include "base/Throw.h"

namespace vantrel {

template <class T>
class List;

/// An immutable UTF-8 text, which may be null. Copies share their characters. Null and "" are different. Lengths and
/// positions count bytes. `Utf16.h` has functions that count UTF-16 units. To build a text step by step, use a
/// `std::string`.
class String {
public:
    static constexpr bool IsPlainMemory = true;

    constexpr String() noexcept = default;
    constexpr String(std::nullptr_t) noexcept {}
    String(const char* text);  // a null pointer creates a null text
    String(std::string_view text);
    String(const std::string& text) : String(std::string_view(text)) {}
    String(const String& other) noexcept : _data(other._data) { Take(); }
    String(String&& other) noexcept : _data(other._data) { other._data = nullptr; }
    ~String() { Drop(); }
    String& operator=(String other) noexcept {
        std::swap(_data, other._data);
        return *this;
    }

    /// Creates a text of `size` bytes that `fill(char*)` writes. This avoids copying it from a `std::string`.
    template <class Fill>
    static String Build(size_t size, Fill&& fill) {
        String text = OfSize(size);
        if (size) fill(const_cast<char*>(text._data->Chars()));
        return text;
    }

    bool IsNull() const noexcept { return !_data; }
    /// The length in bytes. Throws if the text is null, as do most functions below.
    int32_t Size() const { return Data().size; }
    const char* CStr() const { return Data().Chars(); }
    std::string_view View() const { return {Data().Chars(), static_cast<size_t>(_data->size)}; }
    /// Returns an empty view if the text is null.
    std::string_view ViewOrEmpty() const noexcept {
        return _data ? std::string_view(_data->Chars(), static_cast<size_t>(_data->size)) : std::string_view();
    }
    operator std::string_view() const { return View(); }
    char operator[](int32_t index) const {
        if (static_cast<uint32_t>(index) >= static_cast<uint32_t>(Size())) ThrowIndexOutOfRange();
        return _data->Chars()[index];
    }

    bool Contains(std::string_view part) const { return View().find(part) != std::string_view::npos; }
    bool StartsWith(std::string_view part) const { return View().starts_with(part); }
    bool EndsWith(std::string_view part) const { return View().ends_with(part); }
    /// Returns the first position of `part` at or after `from`, or -1 if there is none.
    int32_t IndexOf(std::string_view part, int32_t from = 0) const;
    int32_t LastIndexOf(std::string_view part) const;
    /// Returns the text from the position `start` on. Throws if the range isn't inside the text.
    String Substring(int32_t start) const;
    String Substring(int32_t start, int32_t count) const;
    String Remove(int32_t start) const { return Substring(0, start); }
    String Replace(std::string_view what, std::string_view with) const;
    // The `Trim` functions remove white space, or any of `chars`, at the ends.
    String Trim() const;
    String Trim(std::string_view chars) const;
    String TrimStart(std::string_view chars) const;
    String TrimEnd(std::string_view chars) const;
    List<String> Split(char separator, bool dropEmpty = false) const;
    List<String> Split(std::string_view separator, bool dropEmpty = false) const;
    // ToLower() and ToUpper() use the same rules for all languages.
    String ToLower() const;
    String ToUpper() const;

    static bool IsNullOrEmpty(const String& text) noexcept { return !text._data || text._data->size == 0; }
    static bool IsNullOrWhiteSpace(const String& text) noexcept;
    static String Join(std::string_view separator, const List<String>& parts);
    /// Joins several texts. Null is treated as "".
    static String Concat(std::initializer_list<std::string_view> parts);
    static bool EqualsIgnoreCase(const String& a, const String& b) noexcept;

    friend bool operator==(const String& a, const String& b) noexcept {
        return a._data == b._data || (a._data && b._data && a.ViewOrEmpty() == b.ViewOrEmpty());
    }
    friend bool operator==(const String& a, std::string_view b) noexcept { return a._data && a.ViewOrEmpty() == b; }
    friend bool operator==(const String& a, const char* b) noexcept {
        return b ? a == std::string_view(b) : a.IsNull();
    }
    friend bool operator==(const String& a, const std::string& b) noexcept { return a == std::string_view(b); }
    friend bool operator==(const String& a, std::nullptr_t) noexcept { return a.IsNull(); }
    /// Compares the bytes, which gives the order of the Unicode code points. Null comes first.
    friend std::strong_ordering operator<=>(const String& a, const String& b) noexcept {
        if (a.IsNull() || b.IsNull()) return !a.IsNull() <=> !b.IsNull();
        return a.ViewOrEmpty() <=> b.ViewOrEmpty();
    }

    // The operators + and += join two texts. Null is treated as "".
    friend String operator+(const String& a, const String& b) { return Concat({a.ViewOrEmpty(), b.ViewOrEmpty()}); }
    friend String operator+(const String& a, std::string_view b) { return Concat({a.ViewOrEmpty(), b}); }
    friend String operator+(std::string_view a, const String& b) { return Concat({a, b.ViewOrEmpty()}); }
    friend String operator+(const String& a, const char* b) { return a + std::string_view(b); }
    friend String operator+(const String& a, const std::string& b) { return a + std::string_view(b); }
    friend String operator+(const std::string& a, const String& b) { return std::string_view(a) + b; }
    friend String operator+(const char* a, const String& b) { return std::string_view(a) + b; }
    String& operator+=(std::string_view more) { return *this = *this + more; }

private:
    struct Header {
        mutable std::atomic<int32_t> refs;  // negative for a text that is never freed
        int32_t size;
        const char* Chars() const noexcept { return reinterpret_cast<const char*>(this + 1); }
    };
    struct EmptyText {
        Header header;
        char end;
    };
    static const EmptyText Empty;

    static String OfSize(size_t size);
    const Header& Data() const {
        if (!_data) ThrowNullReference();
        return *_data;
    }
    void Take() const noexcept {
        if (_data && _data->refs.load(std::memory_order_relaxed) >= 0)
            _data->refs.fetch_add(1, std::memory_order_relaxed);
    }
    void Drop() const noexcept {
        if (_data && _data->refs.load(std::memory_order_relaxed) >= 0 &&
            _data->refs.fetch_sub(1, std::memory_order_acq_rel) == 1)
            Free(_data);
    }
    static void Free(const Header* data) noexcept;

    const Header* _data = nullptr;
};

}

template <>
struct std::hash<vantrel::String> {
    size_t operator()(const vantrel::String& text) const noexcept {
        return std::hash<std::string_view>()(text.ViewOrEmpty());
    }
};
