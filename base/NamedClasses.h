#pragma once

#include "base/TypeName.h"

#include <map>
#include <memory>
#include <string>
#include <typeindex>

namespace Base {

/// Subclasses of T that data refer to by name. If T has a `static const NamedClasses<T>& Classes()`, a field that owns
/// a T (see HolderType) can hold any of them:
///
///     const Base::NamedClasses<Action>& Action::Classes() {
///         static const auto classes = Base::NamedClasses<Action>().Add<WaitAction>().Add<TalkAction>("Say");
///         return classes;
///     }
template <class T>
class NamedClasses {
public:
    /// Adds a class. Further calls for the same class add former names, which are still read.
    template <class Derived>
    NamedClasses& Add(std::string_view name = TypeName<Derived>()) {
        makers.insert_or_assign(std::string(name), [] { return std::unique_ptr<T>(std::make_unique<Derived>()); });
        names.emplace(typeid(Derived), name);
        return *this;
    }

    /// Returns null if there is no class of this name.
    std::unique_ptr<T> Make(std::string_view name) const {
        const auto found = makers.find(name);
        return found == makers.end() ? nullptr : found->second();
    }
    std::string_view NameOf(const T& object) const {
        const auto found = names.find(typeid(object));
        return found == names.end() ? std::string_view() : found->second;
    }

private:
    std::map<std::string, std::unique_ptr<T> (*)(), std::less<>> makers;
    std::map<std::type_index, std::string> names;
};

} // namespace Base
