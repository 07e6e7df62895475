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

/// What can be reached of a class by name, beside the fields that it describes. The class lists them itself, and so may
/// name private ones:
///
///     static void DescribeMembers(Members<Kettle>& members) {
///         members.Property<int>("Water", &Kettle::Water, &Kettle::Fill).Method("Boil", &Kettle::Boil);
///     }
template <class Object>
class Members {
public:
    /// Answers a std::function of the member's own kind; nothing when it takes an object, and there is none.
    using Binding = std::function<std::any(Object* object)>;
    struct PropertyInfo {
        Binding getter, setter; // either may be missing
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
    /// With nullptr for an accessor that there isn't.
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
    using ByName = std::map<std::pair<bool, std::string>, T>; // static ones are others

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

/// Reaches the members of a class by name, for who knows nothing else of it: those of an object, or the static ones
/// where there is none.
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

    // None, and nothing happens, when there is no such member; they throw std::bad_cast when it is no T.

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
    // The same where there must be one: otherwise they throw std::out_of_range.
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

    // Functions of a kind such as `int(float)`. The object has to stay for as long as they are called. There must be
    // such a member; where it is of another kind, they throw or answer none.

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
    /// A std::function with the parameters and the result of a static method.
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
