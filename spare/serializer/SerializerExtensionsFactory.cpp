/*
 * Builds the objects that read and write values of types described at run time. Construct() looks
 * a type up by its name; on a miss, Make() gets the extensions of its arguments through
 * Construct() again and hands them to the builder for that kind. A container holds plain pointers
 * to these parts, which the factory's map owns, so entries must stay in the map and a container
 * extension must not be used after its factory is gone.
 */
#include "spare/serializer/SerializerExtensionsFactory.h"

#include "spare/match3/rules/composition/CoreExtensionAOTRegister.h"

#include <algorithm>
#include <iterator>
#include <unordered_map>

namespace OrderedSerializer {

namespace {

/// Reads and writes containers. Uses the extensions in `parts` in turn: one for elements, or two for keys and values.
class ContainerExtension final : public ISerializerExtension {
    using Elements = std::vector<std::any>;
    using Kind = ExtensionType::Kind;

public:
    ContainerExtension(Kind kind, SerializerExtensionsFactory::Parts parts) : kind(kind), parts(std::move(parts)) {}

    void Add(IOrderedSerializer& s, std::any& value) const override {
        if (s.IsWriter())
            Write(s, value);
        else
            Read(s, value);
    }

private:
    void Write(IOrderedSerializer& s, std::any& value) const {
        if (!value.has_value()) return void(s.AddCount(-1));
        auto& elements = std::any_cast<Elements&>(value);
        // A dictionary of 3 entries holds 6 elements and has 2 parts, so the count is 3. Below, i
        // % 2 picks the key part for even positions and the value part for odd ones.
        s.AddCount(static_cast<int>(elements.size() / parts.size()));
        const std::size_t count = elements.size();
        for (std::size_t i = 0; i < count; ++i) {
            parts[i % parts.size()]->Add(s, elements[kind == Kind::Stack ? count - 1 - i : i]);
            // The count is already written, so a change of size would leave it out of step with
            // the elements that follow.
            if (elements.size() != count) throw std::logic_error("A collection was changed while it was written");
        }
    }

    void Read(IOrderedSerializer& s, std::any& value) const {
        const int count = kind == Kind::HashSet ? s.AddCountOfSet() : s.AddCount();
        if (count < 0) return value.reset();
        auto& elements = value.emplace<Elements>();
        std::unordered_multimap<std::size_t, std::size_t> indicesByHash; // hash -> index of an element
        std::size_t remainingData = 0;
        for (int remaining = count; remaining > 0; --remaining) {
            s.ExpectElements(remaining, remainingData);
            Elements next(parts.size());
            for (std::size_t i = 0; i < parts.size(); ++i) parts[i]->Add(s, next[i]);
            // The element has been read in full by now, so skipping a duplicate in a set still
            // leaves the input at the next element.
            if (!IsNewElement(next.front(), elements, indicesByHash)) continue;
            // Must come before the append, while the size is still the position that the element
            // will take: the third key of a dictionary gets 4. The move below also empties the
            // value that is hashed here.
            if (IsUnique()) indicesByHash.emplace(parts.front()->Hash(next.front()), elements.size());
            std::ranges::move(next, std::back_inserter(elements));
        }
        // Write() stores a stack from its top: 1, 2, 3 is stored as 3, 2, 1, and this puts the top
        // back at the end.
        if (kind == Kind::Stack) std::ranges::reverse(elements);
    }

    bool IsUnique() const { return kind == Kind::HashSet || kind == Kind::Dictionary; }
    /// Returns false if a set contains the element already. Throws if a dictionary contains the key already, or if the
    /// key is null.
    bool IsNewElement(const std::any& next, const Elements& elements,
                      const std::unordered_multimap<std::size_t, std::size_t>& indicesByHash) const {
        if (!IsUnique()) return true;
        if (kind == Kind::Dictionary && !next.has_value()) throw std::invalid_argument("A key is null");
        // Different values may share a hash, so each candidate is compared as well. Containers
        // inside a set use the default Hash() and AreEqual(), so all of them land on hash 0 and
        // count as new.
        const auto [begin, end] = indicesByHash.equal_range(parts.front()->Hash(next));
        const bool isNew = std::none_of(
            begin, end, [&](const auto& entry) { return parts.front()->AreEqual(elements[entry.second], next); });
        if (kind == Kind::Dictionary && !isNew) throw std::invalid_argument("A key is stored twice");
        return isNew;
    }

    const Kind kind;
    const SerializerExtensionsFactory::Parts parts;
};

SerializerExtensionsFactory::Builder BuilderOf(ExtensionType::Kind kind) {
    return [kind](SerializerExtensionsFactory::Parts parts) {
        return std::make_shared<ContainerExtension>(kind, std::move(parts));
    };
}

} // namespace

RuntimeType RuntimeType::Container(Kind kind, std::vector<RuntimeType> arguments, int rank) {
    // The name is the key under which the extension is cached, so it includes all that tells
    // containers apart. A list of a type named N becomes 3/1<N;>.
    std::string name = std::to_string(static_cast<int>(kind)) + "/" + std::to_string(rank) + "<";
    for (const RuntimeType& argument : arguments) name += argument.Name + ";";
    return {name + ">", kind, std::move(arguments), rank};
}

SerializerExtensionsFactory::SerializerExtensionsFactory(Mode mode, AOTGuard& guard,
                                                         std::span<const Registrar> registrars)
    : mode(mode), guard(guard) {
    if (mode < Mode::JITMode || mode > Mode::AOTUnsafeMode)
        throw std::out_of_range("aotMode is " + std::to_string(static_cast<int>(mode)));
    RegisterValues<bool, std::uint8_t, std::int8_t, char16_t, std::int16_t, std::uint16_t, std::int32_t, std::uint32_t,
                   std::int64_t, std::uint64_t, float, double, std::string, Base::Guid, Base::DateTime>();
    using Object = std::shared_ptr<IDataStruct>;
    for (const Kind kind : {Kind::DataClass, Kind::Array}) guard.RegisterType(ExtensionType::Of<Object>(kind));
    // Stored directly, because Register() throws in AOTSafeMode, where arrays are still needed.
    builders[{Kind::Array, 1}] = BuilderOf(Kind::Array);
    if (mode == Mode::AOTSafeMode) return;
    for (const Kind kind : {Kind::List, Kind::Stack, Kind::Queue, Kind::HashSet}) Register1(kind, BuilderOf(kind));
    Register2(Kind::Dictionary, BuilderOf(Kind::Dictionary));
    if (mode == Mode::AOTUnsafeMode)
        guard.Prepare([&] {
            guard.RegisterDefaultTypes();
            Puzzle::Match3::RegisterTypes(guard);
            for (const Registrar add : registrars) add(guard);
        });
}

// The guard must be active before the first call. The constructor registers the prepared types
// through Prepare(), which runs once, and an inactive guard ignores them.
SerializerExtensionsFactory& SerializerExtensionsFactory::Instance() {
    static SerializerExtensionsFactory factory(Mode::AOTUnsafeMode, AOTGuard::Instance());
    return factory;
}

void SerializerExtensionsFactory::Register(Kind container, std::size_t arguments, Builder builder) {
    if (mode == Mode::AOTSafeMode) throw std::logic_error("This factory makes no containers");
    std::size_t expectedArguments = 1;
    if (container == Kind::DataStruct || container == Kind::DataClass) expectedArguments = 0;
    if (container == Kind::Dictionary) expectedArguments = 2;
    const bool isHostContainer = container > Kind::Dictionary; // may have any number of arguments
    if (!isHostContainer && arguments != expectedArguments)
        throw std::logic_error("Such containers have another number of parameters");
    if (!builders.emplace(std::pair(container, arguments), std::move(builder)).second)
        throw std::invalid_argument("There is an extension for such containers");
}

const ISerializerExtension* SerializerExtensionsFactory::Construct(const RuntimeType& type) {
    if (const auto found = extensions.find(type.Name); found != extensions.end()) return found->second.get();
    std::shared_ptr<const ISerializerExtension> extension;
    try {
        extension = Make(type);
    } catch (const std::exception& error) {
        // A nested failure is reported from the inside out: for a list of two-dimensional arrays,
        // first the array raises its error, then the list reports its parameter #1.
        OnError.Raise(type, error);
    }
    // A failure is stored as null, so later calls return null without another report. A builder
    // registered afterwards does not help a type that has already failed.
    return extensions.emplace(type.Name, std::move(extension)).first->second.get();
}

std::shared_ptr<const ISerializerExtension> SerializerExtensionsFactory::Make(const RuntimeType& type) {
    if (!type.ExtensionKind) throw std::logic_error("Unsupported type scheme");
    const Kind kind = *type.ExtensionKind;
    const bool isData = kind == Kind::DataStruct || kind == Kind::DataClass, isArray = kind == Kind::Array;
    // Builders are found by the number of arguments, not by rank, so without this check a
    // two-dimensional array would get the extension of a one-dimensional one.
    if (isArray && type.Rank != 1) throw std::logic_error("Multidimensional arrays are not supported yet");
    const auto builder = builders.find({kind, type.Arguments.size()});
    if (!isData && builder == builders.end()) return nullptr;

    Parts parts;
    for (const RuntimeType& argument : type.Arguments) parts.push_back(Construct(argument));
    for (std::size_t i = 0; i < parts.size(); ++i)
        if (!parts[i])
            throw std::logic_error(isArray ? "Array element type is not supported"
                                           : "Generic parameter type #" + std::to_string(i + 1) + " is not supported");
    if (mode == Mode::AOTUnsafeMode) {
        const RuntimeType& first = isData ? type : type.Arguments.front();
        // Data types are checked under their own name, containers under those of their arguments.
        // The result is only a report; the extension is made either way.
        guard.CheckType({kind, first.Name, parts.size() > 1 ? type.Arguments[1].Name : "", first.IsReference});
    }
    return isData ? type.MakeExtension() : builder->second(std::move(parts));
}

} // namespace OrderedSerializer
