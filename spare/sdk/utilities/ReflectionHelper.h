#pragma once

#include "base/Fields.h"
#include "base/Function.h"

#include <stdexcept>
#include <typeinfo>

namespace Modules::General::Reflection {

/// Reaches what a class describes of itself by name, for who knows nothing else of it. Without an object there is
/// nothing to find.
class ReflectionHelper {
public:
    template <class Object>
    static Base::FoundField GetFieldInfo(Object* object, std::string_view name) {
        Base::FoundField found;
        Base::FieldVisitor visit([&](const char* field, void* value, const Base::FieldType& type, auto&) {
            if (field == name && !found) found = {value, &type};
        });
        if (object) object->Describe(visit);
        return found;
    }

    /// None when there is no such field; throws std::bad_cast when it is no T.
    template <class T, class Object>
    static T* GetFieldValue(Object* object, std::string_view name) {
        const Base::FoundField found = GetFieldInfo(object, name);
        if (found && found.type != &Base::fieldType<T>) throw std::bad_cast();
        return static_cast<T*>(found.field);
    }
    template <class T, class Object>
    static void SetFieldValue(Object* object, std::string_view name, T value) {
        if (T* field = GetFieldValue<T>(object, name)) *field = std::move(value);
    }

    // The object has to stay for as long as these are called. There must be such a field; where it is no T, they throw
    // or answer none.
    template <class T, class Object>
    static std::function<T()> CreateDelegateToPropertyGet(Object* object, std::string_view name,
                                                          bool throwOnBindFailure) {
        T* field = Bind<T>(object, name, throwOnBindFailure);
        return field ? [field] { return *field; } : std::function<T()>();
    }
    template <class T, class Object>
    static std::function<void(T)> CreateDelegateToPropertySet(Object* object, std::string_view name,
                                                              bool throwOnBindFailure) {
        T* field = Bind<T>(object, name, throwOnBindFailure);
        return field ? [field](T value) { *field = std::move(value); } : std::function<void(T)>();
    }
    /// For what it describes as an action.
    template <class Object>
    static std::function<void(Base::ActionArgument)> CreateDelegateToMethod(Object* object, std::string_view name) {
        struct Actions final : Base::Fields {
            std::string_view name;
            Base::FieldAction found{};
            void Field(const char*, void*, const Base::FieldType&, const Base::FieldMarks&) override {}
            void Action(const char* action, const Base::FieldAction& is) override {
                if (action == name) found = is;
            }
        } actions;
        actions.name = name;
        if (object) object->Describe(actions);
        if (!actions.found.call) throw std::invalid_argument("There is no method " + std::string(name));
        return [found = actions.found](const Base::ActionArgument& argument) { found.call(found.owner, argument); };
    }

private:
    template <class T, class Object>
    static T* Bind(Object* object, std::string_view name, bool throwOnBindFailure) {
        const Base::FoundField found = GetFieldInfo(object, name);
        const bool fits = found.type == &Base::fieldType<T>;
        if (!found || (!fits && throwOnBindFailure))
            throw std::invalid_argument("There is no such property " + std::string(name));
        return fits ? static_cast<T*>(found.field) : nullptr;
    }
};

} // namespace Modules::General::Reflection
