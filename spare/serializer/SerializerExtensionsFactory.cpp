#include "spare/serializer/SerializerExtensionsFactory.h"

#include <stdexcept>
#include <utility>

namespace OrderedSerializer {

namespace {

/// The values of each element, or of each key and its value, go through these extensions in turn.
class ContainerExtension final : public ISerializerExtension {
public:
    explicit ContainerExtension(std::vector<const ISerializerExtension*> parts) : parts(std::move(parts)) {}

    void Add(IOrderedSerializer& s, std::any& value) const override {
        using Elements = std::vector<std::any>;
        if (s.IsWriter()) {
            if (!value.has_value()) return void(s.AddCount(-1));
            auto& elements = std::any_cast<Elements&>(value);
            s.AddCount(static_cast<int>(elements.size() / parts.size()));
            for (std::size_t i = 0; i < elements.size(); ++i) parts[i % parts.size()]->Add(s, elements[i]);
            return;
        }
        value.reset();
        const int count = s.AddCount();
        if (count < 0) return;
        auto& elements = value.emplace<Elements>();
        std::size_t left = 0;
        for (int due = count; due > 0; --due) {
            s.ExpectElements(due, left);
            for (const ISerializerExtension* part : parts) part->Add(s, elements.emplace_back());
        }
    }

private:
    const std::vector<const ISerializerExtension*> parts;
};

} // namespace

RuntimeType RuntimeType::Container(Kind kind, std::vector<RuntimeType> arguments, int rank) {
    std::string name = std::to_string(static_cast<int>(kind)) + "/" + std::to_string(rank) + "<";
    for (const RuntimeType& argument : arguments) name += argument.Name + ";";
    return {name + ">", kind, std::move(arguments), rank};
}

SerializerExtensionsFactory::SerializerExtensionsFactory(Mode mode, AOTGuard& guard,
                                                         std::span<const Registrar> registrars)
    : mode(mode), guard(guard) {
    Register<bool, std::uint8_t, std::int8_t, char16_t, std::int16_t, std::uint16_t, std::int32_t, std::uint32_t,
             std::int64_t, std::uint64_t, float, double, std::string, Base::Guid, Base::DateTime>();
    using Object = std::shared_ptr<IDataStruct>;
    for (const auto kind : {ExtensionType::Kind::DataClass, ExtensionType::Kind::Array})
        guard.RegisterType(ExtensionType::Of<Object>(kind));
    if (mode == Mode::AOTUnsafeMode)
        guard.Prepare([&] {
            guard.RegisterDefaultTypes();
            for (const Registrar add : registrars) add(guard);
        });
}

const ISerializerExtension* SerializerExtensionsFactory::Construct(const RuntimeType& type) {
    if (const auto known = extensions.find(type.Name); known != extensions.end()) return known->second.get();
    std::shared_ptr<const ISerializerExtension> made;
    try {
        made = Make(type);
    } catch (const std::exception& error) {
        OnError.Raise(type, error);
    }
    return extensions.emplace(type.Name, std::move(made)).first->second.get();
}

std::shared_ptr<const ISerializerExtension> SerializerExtensionsFactory::Make(const RuntimeType& type) {
    using Kind = ExtensionType::Kind;
    if (!type.ExtensionKind) throw std::logic_error("Unsupported type scheme");
    const Kind kind = *type.ExtensionKind;
    const bool isData = kind == Kind::DataStruct || kind == Kind::DataClass, isArray = kind == Kind::Array;
    if (isArray && type.Rank != 1) throw std::logic_error("Multidimensional arrays are not supported yet");
    if (!isData && !isArray && mode == Mode::AOTSafeMode) return nullptr;
    if (!isData && type.Arguments.size() != (kind == Kind::Dictionary ? 2 : 1)) return nullptr;

    std::vector<const ISerializerExtension*> parts;
    for (const RuntimeType& argument : type.Arguments) parts.push_back(Construct(argument));
    for (std::size_t i = 0; i < parts.size(); ++i)
        if (!parts[i])
            throw std::logic_error(isArray ? "Array element type is not supported"
                                           : "Generic parameter type #" + std::to_string(i + 1) + " is not supported");
    if (mode == Mode::AOTUnsafeMode) {
        const RuntimeType& first = isData ? type : type.Arguments.front();
        guard.CheckType({kind, first.Name, parts.size() > 1 ? type.Arguments[1].Name : "", first.IsReference});
    }
    return isData ? type.MakeExtension() : std::make_shared<ContainerExtension>(std::move(parts));
}

} // namespace OrderedSerializer
