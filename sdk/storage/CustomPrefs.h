#pragma once

#include "base/Fields.h"

namespace Modules::General {

/// Values of all types in the application's preferences, in the forms in which players' devices hold them: truth values
/// as 1 and 0, dates and exact numbers as text, everything that the preferences do not know as JSON.
class CustomPrefs {
public:
    /// What is missing or damaged reads as `otherwise`.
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
    /// What is stored as a whole is read into the fresh value first: it takes nothing from the default.
    static void Read(std::string_view key, const Base::FieldType& type, void* value, void* fresh);
    static void Write(std::string_view key, const Base::FieldType& type, const void* value, bool isSaveImmediately);
};

/// One of them, with its name and its default. It can be used like a variable.
template <class T>
class CustomPref {
public:
    constexpr explicit CustomPref(const char* key, T otherwise = {}) : key(key), otherwise(std::move(otherwise)) {}
    CustomPref(const CustomPref&) = delete;

    T Get() const { return CustomPrefs::Get<T>(key, otherwise); }
    operator T() const { return Get(); }
    /// Answers whether that is a change.
    bool Set(const T& value) {
        if (Get() == value) return false;
        CustomPrefs::Set(key, value);
        return true;
    }
    void operator=(const T& value) { Set(value); }

private:
    const char* const key;
    const T otherwise;
};

} // namespace Modules::General
