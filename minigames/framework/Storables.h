#pragma once

#include "base/Random.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/files/Preferences.h"
#include "sdk/storage/CustomPrefs.h"

#include <algorithm>
#include <limits>
#include <optional>

namespace QuonMinigames {

/// Preference whose name is only known when the game runs. It is read by the constructor, and by each ReadFromPrefs().
template <class T>
class Storable {
public:
    Storable(std::string name, const T& defValue) : name(std::move(name)) { ReadFromPrefs(defValue); }
    void ReadFromPrefs(const T& defValue) { val = Modules::General::CustomPrefs::Get<T>(name, defValue); }
    const T& Value() const { return val; }
    void SetValue(const T& value) {
        if (val == value) return;
        val = value;
        WriteToPrefs();
    }
    bool HasKey() const { return Engine::App().preferences.Has(name); }
    void WriteToPrefs() const { Modules::General::CustomPrefs::Set(name, val); }

private:
    const std::string name;
    T val{};
};
using StorableBool = Storable<bool>;
using StorableString = Storable<std::string>;

/// Number in the preferences. SetValue() keeps it between two limits.
template <class T>
class StorableNumber : public Storable<T> {
public:
    StorableNumber(std::string name, T defValue, T minValue = std::numeric_limits<T>::lowest(),
                   T maxValue = std::numeric_limits<T>::max())
        : Storable<T>(std::move(name), defValue), minValue(minValue), maxValue(maxValue) {}
    void SetValue(T value) { Storable<T>::SetValue(std::clamp(value, minValue, maxValue)); }

private:
    const T minValue, maxValue;
};
using StorableInt = StorableNumber<std::int32_t>;
using StorableFloat = StorableNumber<float>;
using StorableDouble = StorableNumber<double>;

/// List of texts in the preferences. The texts can't contain commas. Add() ignores those that are there already.
class StorableStringList {
public:
    StorableStringList(std::string name, const std::vector<std::string>& defValue)
        : stored(std::move(name), Base::Join(defValue, ",")) {}
    void ReadFromPrefs(const std::vector<std::string>& defValue) { stored.ReadFromPrefs(Base::Join(defValue, ",")); }
    std::vector<std::string> Value() const {
        return stored.Value().empty() ? std::vector<std::string>() : Base::Split(stored.Value(), ",");
    }
    void SetValue(const std::vector<std::string>& value) { stored.SetValue(Base::Join(value, ",")); }
    bool Contains(const std::string& key) const { return std::ranges::count(Value(), key) > 0; }
    std::string LastOrDefault() const { return Value().empty() ? "" : Value().back(); }
    /// Returns a random text, or nothing if the list is empty.
    std::optional<std::string> GetRandom() const {
        const auto keys = Value();
        return keys.empty() ? std::nullopt : std::optional(Engine::App().random.Pick(keys));
    }
    void Add(const std::string& key) {
        if (Contains(key)) return;
        auto keys = Value();
        keys.push_back(key);
        SetValue(keys);
    }
    void Remove(const std::string& key) {
        auto keys = Value();
        if (const auto found = std::ranges::find(keys, key); found != keys.end()) keys.erase(found);
        SetValue(keys);
    }
    void WriteToPrefs() const { stored.WriteToPrefs(); }

private:
    StorableString stored;
};

} // namespace QuonMinigames
