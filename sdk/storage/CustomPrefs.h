#pragma once

#include "base/Fields.h"

namespace Modules::General {

/// Stores values of all types in the application's preferences: booleans as 1 and 0, dates and doubles as text, lists,
/// maps and records as JSON. Do not change these formats, because players' devices hold them.
class CustomPrefs {
public:
    /// Returns `otherwise` if the value is missing or damaged.
    template <class T>
    static T Get(std::string_view key, T otherwise = {}) {
        T fresh{};
        Read(key, Base::fieldType<T>, &otherwise, &fresh);
        return otherwise;
    }
    template <class T>
    static void Set(std::string_view key, const T& value, bool isSaveImmediately = false) {
        Write(key, Base::fieldType<T>, &value, isSaveImmediately);
    }

private:
    /// `value` is the default, and receives the result. JSON is read into `fresh` first, so that missing fields do not
    /// keep their value of the default.
    static void Read(std::string_view key, const Base::FieldType& type, void* value, void* fresh);
    static void Write(std::string_view key, const Base::FieldType& type, const void* value, bool isSaveImmediately);
};

/// One preference with its key and default value. Can be used like a variable.
template <class T>
class CustomPref {
public:
    constexpr explicit CustomPref(const char* key, T otherwise = {}) : key(key), otherwise(std::move(otherwise)) {}
    CustomPref(const CustomPref&) = delete;

    T Get() const { return CustomPrefs::Get<T>(key, otherwise); }
    operator T() const { return Get(); }
    /// Returns false, and writes nothing, if this is the current value.
    bool Set(const T& value, bool isSaveImmediately = false) {
        if (Get() == value) return false;
        CustomPrefs::Set(key, value, isSaveImmediately);
        return true;
    }
    void operator=(const T& value) { Set(value); }

private:
    const char* const key;
    const T otherwise;
};

} // namespace Modules::General
