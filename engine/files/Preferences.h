#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <variant>

namespace Engine {

/// Small values by key that are kept from one run of the game to the next. A value that was written as another type is
/// read as the default. Several programs can use the same file: each of them saves only what it has changed.
class Preferences {
public:
    explicit Preferences(std::string path);

    std::int64_t GetInteger(std::string_view key, std::int64_t otherwise = 0) const { return Get(key, otherwise); }
    float GetFloat(std::string_view key, float otherwise = 0) const { return Get(key, otherwise); }
    std::string GetText(std::string_view key, std::string otherwise = {}) const {
        return Get(key, std::move(otherwise));
    }
    void SetInteger(std::string_view key, std::int64_t value) { Set(key, value); }
    void SetFloat(std::string_view key, float value) { Set(key, value); }
    void SetText(std::string_view key, std::string value) { Set(key, std::move(value)); }

    bool Has(std::string_view key) const { return values.contains(key); }
    /// Deleting saves all changes at once, unless `canWait` is set. Other changes are saved by Save(), on pause and on
    /// quit.
    void Delete(std::string_view key, bool canWait = false);
    void DeleteAll() { DeleteAllBut({}); }
    void DeleteAllBut(std::span<const std::string> keys);
    bool Save();

private:
    using Value = std::variant<std::int64_t, float, std::string>;
    using Values = std::map<std::string, Value, std::less<>>;

    template <class T>
    T Get(std::string_view key, T otherwise) const {
        const auto found = values.find(key);
        const T* value = found == values.end() ? nullptr : std::get_if<T>(&found->second);
        return value ? *value : std::move(otherwise);
    }
    void Set(std::string_view key, Value value);
    /// Returns nothing if there is no file, or if it is damaged. A damaged file is renamed, so that it is kept.
    std::optional<Values> ReadFile() const;

    const std::string path;
    Values values;
    std::set<std::string, std::less<>> unsavedKeys; // of values that were set or deleted
};

} // namespace Engine
