#pragma once

#include "base/Fields.h"
#include "base/Function.h"

#include <any>
#include <functional>
#include <map>
#include <optional>
#include <stdexcept>
#include <string>
#include <typeinfo>

namespace Modules::General::Reflection {

/// Members of a class that can be accessed by name, in addition to its described fields. The class lists them itself,
/// including private ones:
///
///     static void DescribeMembers(Members<Kettle>& members) {
///         members.Property<int>("Water", &Kettle::Water, &Kettle::Fill).Method("Boil", &Kettle::Boil);
///     }
template <class Object>
class Members {
public:
    /// Returns a std::function with the signature of the member. Empty if the member needs an object, and that is null.
    using Binding = std::function<std::any(Object* object)>;
    struct PropertyInfo {
        Binding getter, setter; // either may be empty
    };

    static const Members& Known() {
        static const Members members = [] {
            Members known;
            if constexpr (requires { Object::DescribeMembers(known); }) Object::DescribeMembers(known);
            return known;
        }();
        return members;
    }

    template <class T>
    Members& StaticField(const char* name, T& field) {
        staticFields[name] = {&field, &Base::fieldType<T>};
        return *this;
    }
    /// Pass nullptr for a missing getter or setter.
    template <class T, class Getter, class Setter>
    Members& Property(const char* name, Getter getter, Setter setter) {
        constexpr bool isStatic = !std::is_member_pointer_v<Getter> && !std::is_member_pointer_v<Setter>;
        properties[{isStatic, name}] = {Bind<T()>(getter), Bind<void(T)>(setter)};
        return *this;
    }
    template <class Result, class... Parameters>
    Members& Method(const char* name, Result (*method)(Parameters...)) {
        methods[{true, name}] = Bind<Result(Parameters...)>(method);
        return *this;
    }
    template <class Owner, class Result, class... Parameters>
    Members& Method(const char* name, Result (Owner::*method)(Parameters...)) {
        methods[{false, name}] = Bind<Result(Parameters...)>(method);
        return *this;
    }
    template <class Owner, class Result, class... Parameters>
    Members& Method(const char* name, Result (Owner::*method)(Parameters...) const) {
        methods[{false, name}] = Bind<Result(Parameters...)>(method);
        return *this;
    }

private:
    friend class ReflectionHelper;
    template <class T>
    using ByName = std::map<std::pair<bool, std::string>, T>; // by whether they are static, and by name

    template <class Signature, class Function>
    static Binding Bind(Function function) {
        if constexpr (std::is_null_pointer_v<Function>)
            return {};
        else if constexpr (std::is_member_pointer_v<Function>)
            return [=](Object* object) {
                return object ? std::any(std::function<Signature>(std::bind_front(function, object))) : std::any();
            };
        else
            return [=](Object*) { return std::function<Signature>(function); };
    }
    template <class T>
    static const T* Find(const ByName<T>& members, bool isStatic, std::string_view name) {
        const auto found = members.find({isStatic, std::string(name)});
        return found == members.end() ? nullptr : &found->second;
    }

    std::map<std::string, Base::FoundField, std::less<>> staticFields;
    ByName<PropertyInfo> properties;
    ByName<Binding> methods;
};

enum class BindingFlags { Instance, Static };

/// Accesses members of a class by name: those of `object` or, if that is null, static ones.
class ReflectionHelper {
public:
    template <class Object>
    static Base::FoundField GetFieldInfo(Object* object, std::string_view name) {
        Base::FoundField found;
        Base::FieldVisitor visit([&](const char* field, void* value, const Base::FieldType& type, auto&) {
            if (field == name && !found) found = {value, &type};
        });
        if (object) {
            if constexpr (requires { object->Describe(visit); }) object->Describe(visit);
        } else if (auto& fields = Members<Object>::Known().staticFields; fields.contains(name)) {
            found = fields.find(name)->second;
        }
        return found;
    }
    template <class Object>
    static const typename Members<Object>::PropertyInfo* GetPropertyInfo(Object* object, std::string_view name) {
        return Members<Object>::Find(Members<Object>::Known().properties, !object, name);
    }

    // These return nothing, or do nothing, if there is no such member. They throw std::bad_cast if it is of another
    // type.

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
    // These two throw std::out_of_range if there is no such field.
    template <class T, class Object>
    static T& GetValueUsingReflection(Object* object, std::string_view name) {
        T* const field = GetFieldValue<T>(object, name);
        if (!field) throw std::out_of_range("There is no field " + std::string(name));
        return *field;
    }
    template <class T, class Object>
    static void SetValueUsingReflection(Object* object, std::string_view name, T value) {
        GetValueUsingReflection<T>(object, name) = std::move(value);
    }

    template <class T, class Object>
    static std::optional<T> GetPropertyValue(Object* object, std::string_view name) {
        const auto* property = GetPropertyInfo(object, name);
        if (!property || !property->getter) return {};
        return std::any_cast<std::function<T()>>(property->getter(object))();
    }
    template <class T, class Object>
    static void SetPropertyValue(Object* object, std::string_view name, T value) {
        const auto* property = GetPropertyInfo(object, name);
        if (property && property->setter)
            std::any_cast<std::function<void(T)>>(property->setter(object))(std::move(value));
    }

    // Return a function with the given signature, such as `int(float)`. The object must outlive it. They throw if there
    // is no such member. If its signature is different, they throw or, without `throwOnBindFailure`, return an empty
    // function.

    template <class Signature, class Object>
    static std::function<Signature> CreateDelegateToPropertyGet(Object* object, std::string_view name,
                                                                bool throwOnBindFailure) {
        const auto* property = GetPropertyInfo(object, name);
        return Delegate<Signature>(property ? &property->getter : nullptr, object, name, throwOnBindFailure);
    }
    template <class Signature, class Object>
    static std::function<Signature> CreateDelegateToPropertySet(Object* object, std::string_view name,
                                                                bool throwOnBindFailure) {
        const auto* property = GetPropertyInfo(object, name);
        return Delegate<Signature>(property ? &property->setter : nullptr, object, name, throwOnBindFailure);
    }
    template <class Signature, class Object>
    static std::function<Signature> CreateDelegateToMethod(std::string_view name, BindingFlags flags,
                                                           bool throwOnBindFailure, Object* object) {
        return Delegate<Signature>(FindMethod<Object>(name, flags), object, name, throwOnBindFailure);
    }
    /// Returns a std::function with the signature of a static method.
    template <class Object>
    static std::any CreateDelegateToMethod(std::string_view name, BindingFlags flags) {
        return Required(FindMethod<Object>(name, flags), name)(nullptr);
    }

private:
    template <class Object>
    static const typename Members<Object>::Binding* FindMethod(std::string_view name, BindingFlags flags) {
        return Members<Object>::Find(Members<Object>::Known().methods, flags == BindingFlags::Static, name);
    }
    template <class Binding>
    static const Binding& Required(const Binding* binding, std::string_view name) {
        if (!binding || !*binding) throw std::logic_error("There is no member " + std::string(name));
        return *binding;
    }
    template <class Signature, class Object>
    static std::function<Signature> Delegate(const typename Members<Object>::Binding* binding, Object* object,
                                             std::string_view name, bool throwOnBindFailure) {
        std::any bound = Required(binding, name)(object);
        if (auto* function = std::any_cast<std::function<Signature>>(&bound)) return std::move(*function);
        if (throwOnBindFailure) throw std::invalid_argument("There is another kind of member " + std::string(name));
        return {};
    }
};

} // namespace Modules::General::Reflection
