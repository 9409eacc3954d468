/*
 * Keeps pairs of key and value in a vector, so that their order survives, and converts them to and
 * from a JSON object. Lookups by key search the vector from the front. New entries come in through
 * `Insert` or `operator[]`, which both look for the key first, and this keeps keys unique. Null
 * values are stored like others; merging and `Cleanup` can leave them out. For JSON, `ToText`
 * turns keys into member names and `FromText` turns them back, so the two must be changed
 * together.
 */
#pragma once

#include <algorithm>
#include <charconv>
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

#include "Core/Core.h"

namespace Core {

/// A dictionary that keeps the order in which keys were added. A new value for an existing key does not change the
/// order. Every lookup searches all entries, so it is meant for tens of them, not for thousands.
template<class Key, class Value> class OrderedDictionary {
public:
    using Entry = std::pair<Key, Value>;

    OrderedDictionary() = default;
    OrderedDictionary(std::initializer_list<Entry> entries) {
        // Goes through `Add`, so a key that is listed twice throws.
        for (const Entry& entry : entries) Add(entry.first, entry.second);
    }

    size_t Count() const { return _entries.size(); }
    bool IsEmpty() const { return _entries.empty(); }
    bool Contains(const Key& key) const { return Find(key) != nullptr; }

    // The pointer goes into the vector, so adding, removing or sorting entries can make it
    // invalid. Null means that the key is absent, not that its value is null.
    const Value* Find(const Key& key) const {
        const auto entry = std::ranges::find(_entries, key, &Entry::first);
        return entry == _entries.end() ? nullptr : &entry->second;
    }
    Value* Find(const Key& key) { return const_cast<Value*>(std::as_const(*this).Find(key)); }
    // The fallback is used only for a missing key. A stored null value is returned as it is.
    Value Get(const Key& key, Value fallback = {}) const {
        const Value* value = Find(key);
        return value ? *value : fallback;
    }

    /// Returns the value of a key. Adds a default value if the key is new.
    Value& operator[](const Key& key) {
        if (Value* value = Find(key)) return *value;
        return _entries.emplace_back(key, Value{}).second;
    }

    // Throws if the key exists. To replace a value, use `operator[]` or `Merge`.
    void Add(Key key, Value value) { Insert(Count(), std::move(key), std::move(value)); }
    bool Remove(const Key& key) {
        return std::erase_if(_entries, [&](const Entry& entry) { return entry.first == key; }) > 0;
    }

    /// Removes the entry only if the key has this value.
    bool Remove(const Key& key, const Value& value) { return std::erase(_entries, Entry(key, value)) > 0; }
    void Clear() { _entries.clear(); }

    std::vector<Key> Keys() const {
        std::vector<Key> keys;
        for (const Entry& entry : _entries) keys.push_back(entry.first);
        return keys;
    }

    /// Returns all values that are not null.
    std::vector<Value> Values() const {
        std::vector<Value> values;
        for (const Entry& entry : _entries) {
            if (!IsNull(entry.second)) values.push_back(entry.second);
        }
        return values;
    }

    // ---- By index ----

    const Entry& At(size_t index) const { return _entries.at(index); }
    // The key stays, so uniqueness needs no check here. `at` throws if the index is too large.
    void SetAt(size_t index, Value value) { _entries.at(index).second = std::move(value); }
    int IndexOfKey(const Key& key) const {  ///< -1 if there is no such key
        const auto entry = std::ranges::find(_entries, key, &Entry::first);
        return entry == _entries.end() ? -1 : static_cast<int>(entry - _entries.begin());
    }
    void RemoveAt(size_t index) {
        // Checked here because `erase` at or beyond the end is undefined behavior.
        if (index >= Count()) throw std::out_of_range("There is no entry at this index");
        _entries.erase(_entries.begin() + static_cast<ptrdiff_t>(index));
    }
    void Insert(size_t index, Key key, Value value) {
        // An index equal to `Count()` is valid and appends. Both checks come before the change, so
        // a refused entry leaves the dictionary as it was.
        if (index > Count()) throw std::out_of_range("The index is beyond the end");
        if (Contains(key)) throw std::invalid_argument("The key already exists");
        _entries.emplace(_entries.begin() + static_cast<ptrdiff_t>(index), std::move(key), std::move(value));
    }
    // `less` compares whole entries, not just keys. Entries that it considers equal keep their
    // relative order, and all indexes may change.
    template<class Less> void Sort(Less less) { std::ranges::stable_sort(_entries, less); }

    // ---- For chained calls: Parameters().Merge("level", 7).Merge(more).Cleanup() ----

    OrderedDictionary& Merge(const Key& key, Value value, bool ignoreNulls = false) {
        // With `ignoreNulls`, a null value neither replaces an old value nor adds a key. Without
        // it, null overwrites.
        if (!ignoreNulls || !IsNull(value)) (*this)[key] = std::move(value);
        return *this;
    }
    // Existing keys keep their place and new ones go to the end: {a: 1, b: 2} merged with {b: 5,
    // c: 3} becomes {a: 1, b: 5, c: 3}.
    OrderedDictionary& Merge(const OrderedDictionary& other, bool ignoreNulls = false) {
        for (const auto& [key, value] : other) Merge(key, value, ignoreNulls);
        return *this;
    }

    /// Removes the entries whose value is null.
    OrderedDictionary& Cleanup() {
        std::erase_if(_entries, [](const Entry& entry) { return IsNull(entry.second); });
        return *this;
    }

    // Callers may change values through these iterators, but must keep keys unique, since nothing
    // checks them here.
    auto begin() { return _entries.begin(); }
    auto end() { return _entries.end(); }
    auto begin() const { return _entries.begin(); }
    auto end() const { return _entries.end(); }
    // Order counts: the same entries in a different order are not equal.
    bool operator==(const OrderedDictionary&) const = default;

private:
    // `has_value` is tried first, so an optional that holds a null pointer is not null. Types that
    // support neither test, such as `int`, are never null.
    static bool IsNull(const Value& value) {
        if constexpr (requires { value.has_value(); })
            return !value.has_value();
        else if constexpr (requires { value == nullptr; })
            return value == nullptr;
        else
            return false;
    }

    std::vector<Entry> _entries;
};

}  // namespace Core

/// A JSON object with one member for each entry. Keys can be texts, integers, enumerations, and types that have a
/// `ToString` and a constructor from a text. Reading replaces all previous entries.
template<class TKey, class Value> struct Engine::JsonForm<Core::OrderedDictionary<TKey, Value>> {
    using Dictionary = Core::OrderedDictionary<TKey, Value>;

    static JsonTree Write(const Dictionary& dictionary, const JsonMode& mode) {
        // Starts as an object, so that an empty dictionary is not written as JSON null.
        JsonTree json = JsonTree::object();
        for (const auto& [key, value] : dictionary) json[ToText(key)] = JsonForm<Value>::Write(value, mode);
        return json;
    }
    static void Read(const JsonTree& json, Dictionary& dictionary, const JsonMode& mode) {
        dictionary.Clear();
        // Null is accepted and leaves the dictionary empty.
        if (json.is_null()) return;
        if (!json.is_object()) Detail::ThrowUnexpected("an object", json);
        for (const auto& [name, member] : json.items()) {
            try {
                Value value{};
                // The value is read before the key, so a malformed value is reported even if its
                // key is then skipped.
                JsonForm<Value>::Read(member, value, mode);
                const std::optional<TKey> key = FromText(name);
                if (!key) continue;
                // Different names can give the same key: with integer keys, "7" and "07" are both
                // 7.
                if (dictionary.Contains(*key)) throw JsonException("Duplicate key");
                // `Within` receives the member's name, so that the error tells where it happened.
                dictionary.Add(*key, std::move(value));
            } catch (const JsonException& error) { throw error.Within(name); }
        }
    }

    static std::string ToText(const TKey& key) {
        if constexpr (std::is_integral_v<TKey>)
            return std::to_string(key);
        else if constexpr (std::is_enum_v<TKey>)
            return EnumToText(key);
        else if constexpr (std::is_same_v<TKey, std::string>)
            return key;
        else
            return key.ToString();
    }
    static std::optional<TKey> FromText(const std::string& text) {
        if constexpr (std::is_integral_v<TKey>) {
            TKey number{};
            const auto end = std::from_chars(text.data(), text.data() + text.size(), number);
            // `from_chars` stops at the first character that does not fit, so the end must be
            // checked too: "12a" yields 12 but stops before the "a" and is refused. Empty texts
            // and numbers too large for the type set `ec`.
            const bool isWhole = end.ec == std::errc() && end.ptr == text.data() + text.size();
            if (!isWhole) throw JsonException("The key is not a whole number");
            return number;
        } else if constexpr (std::is_enum_v<TKey>) {
            const auto key = EnumFromText<TKey>(text, true);
            if (!key) {
                // An unknown name is only logged. The empty result makes `Read` skip this entry
                // and keep the others.
                Log::Error("[JsonConverterEnumDictionary] Unable to parse enum value {} of type {}", text,
                           QualifiedName(TypeOf<TKey>()));
            }
            return key;
        } else {
            return TKey(text);
        }
    }
};
