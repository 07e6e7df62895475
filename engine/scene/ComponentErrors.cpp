/*
 * Logs an exception with the object and function it came from, and names the empty reference
 * fields if an EmptyReference caused it.
 */
#include "engine/scene/ComponentErrors.h"

#include "engine/app/Log.h"
#include "engine/scene/SceneObject.h"

#include <string>

namespace Engine {

static std::string EmptyFieldsOf(Component& component) {
    std::string names;
    Base::FieldVisitor visitor([&](const char* name, void* field, const Base::FieldType& type, auto&) {
        if (type.kind == Base::FieldKind::Reference && !static_cast<const ReferenceType&>(type).Get(field))
            names += (names.empty() ? "" : ", ") + std::string(name);
    });
    component.Describe(visitor);
    return names;
}

void LogException(Component& component, std::string_view function) {
    std::string where = component.Object().Name() + "." + std::string(function);
    try {
        // Rethrows the exception that the caller is handling, to learn its type. Once the inner
        // handlers end it is current again, so Log::Exception() can still inspect it.
        throw;
    } catch (const EmptyReference&) {
        if (const std::string names = EmptyFieldsOf(component); !names.empty()) where += "; empty fields: " + names;
    } catch (...) {
    }
    Log::Exception(where);
}

} // namespace Engine
