/*
 * Turns described fields into JSON, starts the reading in the other direction, and works out the
 * type names for both. WriteJson() hands a field to FieldWriter, whose Write() chooses by the kind
 * of the field and calls itself for what records, lists, maps and holders contain; reading is left
 * to FieldReader. If the options have types, these are asked for names, and an empty answer means
 * that no "$type" is written. Remote names count only for the outermost record, while the remote
 * form of colors applies at every depth.
 */
#include "engine/content/JsonFields.h"

#include "base/Curve.h"
#include "base/DateTime.h"
#include "base/Gradient.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/AssetField.h"
#include "engine/content/Content.h"
#include "engine/content/FieldReader.h"
#include "engine/files/Base64.h"

#include <algorithm>

namespace Engine {

using Base::FieldKind;
using Base::FieldMarks;
using Base::FieldType;

static std::string_view DefaultName(const FieldType& type) {
    if (type.kind == FieldKind::Record) return static_cast<const Base::RecordType&>(type).ClassName();
    return type.kind == FieldKind::List ? "List" : "Map";
}

// The class name of a held object comes first, then an entry from Add(), then the default name if
// all types are named. "Room" with the assembly "Game" gives "Room, Game"; an empty name stays
// empty, without the assembly.
std::string JsonTypes::NameFor(const FieldType& type, std::string_view className) const {
    std::string name(className);
    if (const auto found = names.find(&type); name.empty() && found != names.end()) name = found->second;
    if (name.empty() && areAllNamed) name = DefaultName(type);
    return name.empty() || assembly.empty() ? name : name + ", " + assembly;
}

// In "List[[Item, Game]], Core" the first comma is two brackets deep and is passed over; the
// second ends the name, so the result is 18. Without such a comma it is the whole length.
std::size_t JsonTypes::LengthOfName(std::string_view name) {
    int depth = 0; // a name may contain other names with their assemblies, in brackets
    const auto end = std::ranges::find_if(name, [&depth](char c) {
        depth += (c == '[') - (c == ']');
        return c == ',' && depth == 0;
    });
    return static_cast<std::size_t>(end - name.begin());
}

std::string JsonTypes::ClassName(std::string_view name) const {
    std::string className(name.substr(0, LengthOfName(name)));
    // Each rename works on the result of those added before it, and also inside longer names. The
    // search goes on behind the inserted text; otherwise, after "Item" became "ItemData", the same
    // "Item" would be found again without end.
    for (auto& [old, current] : renamed)
        for (auto at = className.find(old); at != className.npos; at = className.find(old, at + current.size()))
            className.replace(at, old.size(), current);
    return className;
}

const JsonTypes& JsonTypes::OfContent() {
    static const JsonTypes types;
    return types;
}

namespace {

class FieldWriter {
public:
    explicit FieldWriter(const JsonWriting& options) : options(options) {}

    // Changes nothing through the pointers. They are not const because Describe() serves reading and writing.
    Json Write(const FieldType& type, void* field, std::string_view className = {}) const {
        switch (type.kind) {
        case FieldKind::Bool: return static_cast<const Base::NumberType&>(type).Integer(field) != 0;
        case FieldKind::Integer: {
            auto& number = static_cast<const Base::NumberType&>(type);
            const std::int64_t integer = number.Integer(field);
            // Integer() gives a std::int64_t, in which a large unsigned number looks negative
            // while Real() still shows it as positive. The cast restores it, for example -1 to
            // 18446744073709551615.
            if (integer < 0 && number.Real(field) > 0) return static_cast<std::uint64_t>(integer);
            return integer;
        }
        case FieldKind::Real:
            // Passed on as a float, so that Json keeps its short decimal form; widened to double
            // first, 0.1f would be written with its rounding error.
            if (&type == &Base::fieldType<float>) return *static_cast<float*>(field);
            return static_cast<const Base::NumberType&>(type).Real(field);
        case FieldKind::Text: return *static_cast<std::string*>(field);
        case FieldKind::TextForm: return static_cast<const Base::TextFormType&>(type).ToText(field);
        case FieldKind::Vector2: return Reals(field, {"x", "y"});
        case FieldKind::Vector3: return Reals(field, {"x", "y", "z"});
        case FieldKind::Vector4:
        case FieldKind::Quaternion: return Reals(field, {"x", "y", "z", "w"});
        case FieldKind::Rect: return Reals(field, {"x", "y", "width", "height"});
        case FieldKind::Color: return Write(*static_cast<Base::Color*>(field));
        case FieldKind::Date: return static_cast<Base::DateTime*>(field)->ToText();
        case FieldKind::Span: return static_cast<Base::TimeSpan*>(field)->ToText();
        case FieldKind::Curve: return Write(*static_cast<Base::Curve*>(field));
        case FieldKind::Gradient: return Write(*static_cast<Base::Gradient*>(field));
        case FieldKind::Record: return WriteRecord(static_cast<const Base::RecordType&>(type), field, className, false);
        case FieldKind::List: return WriteList(static_cast<const Base::ListType&>(type), field);
        case FieldKind::Map: return WriteMap(static_cast<const Base::MapType&>(type), field);
        case FieldKind::Holder: {
            auto& holder = static_cast<const Base::HolderType&>(type);
            void* content = holder.Get(field);
            // The class name of the actual object goes along, since the described content may be
            // only its base class. An empty holder becomes None, which is written as null.
            return content ? Write(holder.Content(), content, holder.ClassName(field)) : Json();
        }
        case FieldKind::Reference: return {}; // objects of a scene have no name outside the scene
        case FieldKind::Asset: {
            auto& assetType = static_cast<const AssetType&>(type);
            const void* asset = assetType.Get(field);
            if (!asset) return {};
            // An asset with an address is written as just that. One without is written in full if
            // its type has a record, and otherwise as None.
            if (std::string address = App().content.AddressOf(asset); !address.empty()) return address;
            return assetType.Record() ? Write(*assetType.Record(), const_cast<void*>(asset)) : Json();
        }
        }
        return {};
    }

    Json WriteRecord(const Base::RecordType& type, void* record, std::string_view className, bool remote) const {
        Json object = Json::Object();
        if (options.types)
            if (std::string name = options.types->NameFor(type, className); !name.empty())
                object.Append("$type", std::move(name));
        // Used only if `remote`: these fields are collected first, since their order comes from
        // the marks and not from the description.
        std::vector<std::pair<int, Json::Member>> ordered;
        Base::FieldVisitor visitor(
            [&](const char* name, void* field, const FieldType& fieldType, const FieldMarks& marks) {
                if (!marks.stored) return;
                if (!remote)
                    object.Append(name, Write(fieldType, field));
                else if (marks.remote) {
                    // The field of the most derived class counts, which is the last one.
                    std::erase_if(ordered, [&](auto& other) { return other.second.name == marks.remote; });
                    ordered.push_back({marks.remoteOrder, {marks.remote, Write(fieldType, field)}});
                }
            });
        type.Describe(record, visitor);
        // Stable, so fields with equal order stay as described: a, b, c with the orders 2, 1, 1
        // become b, c, a.
        std::ranges::stable_sort(ordered, {}, [](auto& member) { return member.first; });
        for (auto& [order, member] : ordered) object.Append(std::move(member.name), std::move(member.value));
        return object;
    }

private:
    // Relies on the type holding its floats one after another in the order of the names.
    static Json Reals(const void* field, std::initializer_list<const char*> names) {
        Json object = Json::Object();
        const float* real = static_cast<const float*>(field);
        for (const char* name : names) object.Append(name, *real++);
        return object;
    }

    Json Write(Base::Color color) const {
        if (!options.remote) return Json::Object({{"a", color.a}, {"r", color.r}, {"g", color.g}, {"b", color.b}});
        Json json = Json::Object({{"r", color.r}, {"g", color.g}, {"b", color.b}});
        if (!Base::NearlyEqual(color.a, 1)) json.Append("a", color.a);
        return json;
    }

    static Json Write(const Base::Curve& curve) {
        if (!curve) return {};
        Json keys = Json::List();
        for (auto& key : curve.Keys()) keys.Add(Json::List({key.time, key.value, key.inTangent, key.outTangent}));
        return keys;
    }

    Json Write(const Base::Gradient& gradient) const {
        Json colors = Json::List(), alphas = Json::List();
        for (auto& key : gradient.Colors()) colors.Add(Json::List({key.time, Write(key.color)}));
        for (auto& key : gradient.Alphas()) alphas.Add(Json::List({key.time, key.alpha}));
        return Json::Object({{"colors", std::move(colors)}, {"alphas", std::move(alphas)}});
    }

    Json WriteList(const Base::ListType& type, void* list) const {
        const std::size_t size = type.Size(list);
        // Bytes become one Base64 text instead of a list of numbers. This comes before the name is
        // looked up, so they get no "$type" even if all types are named.
        if (&type.Element() == &Base::fieldType<std::uint8_t>) {
            std::string bytes(size, '\0');
            for (std::size_t i = 0; i < size; ++i) bytes[i] = *static_cast<char*>(type.At(list, i));
            return ToBase64(bytes);
        }
        std::vector<Json> entries;
        entries.reserve(size);
        for (std::size_t i = 0; i < size; ++i) entries.push_back(Write(type.Element(), type.At(list, i)));
        std::string name = options.types ? options.types->NameFor(type, {}) : std::string();
        if (name.empty()) return Json::List(std::move(entries));
        return Json::Object({{"$type", std::move(name)}, {"$values", Json::List(std::move(entries))}});
    }

    Json WriteMap(const Base::MapType& type, void* map) const {
        // ForEach() takes a plain function and a pointer, so the lambda cannot capture, and what
        // it needs travels in this struct. The lambda binds the members by position, so their
        // order matters.
        struct Context {
            const FieldWriter& writer;
            const FieldType& value;
            Json object = Json::Object();
        } context{*this, type.Value()};
        if (options.types)
            if (std::string name = options.types->NameFor(type, {}); !name.empty())
                context.object.Append("$type", std::move(name));
        type.ForEach(
            map,
            [](void* c, const std::string& key, void* value) {
                auto& [writer, valueType, object] = *static_cast<Context*>(c);
                object.Append(key, writer.Write(valueType, value));
            },
            &context);
        // A member of a local variable is not moved by itself on return; without std::move the
        // whole object would be copied.
        return std::move(context.object);
    }

    const JsonWriting& options;
};

} // namespace

Base::Result<> ReadJson(const Json& json, const FieldType& type, void* field, const JsonReading& options) {
    FieldReader reader(options);
    // Hands over the limit for the outermost list or map; without this the default of FieldLimits
    // would count instead of the caller's value.
    reader.Read(json, type, field, {.maxEntries = options.maxEntries});
    return reader.errors.empty() ? Base::Result<>() : std::move(reader.errors.front());
}

Json WriteJson(const FieldType& type, const void* field, const JsonWriting& options) {
    const FieldWriter writer(options);
    void* const value = const_cast<void*>(field);
    // A list of records takes the other path, so its records are written with their own field
    // names even if `remote`.
    if (options.remote && type.kind == FieldKind::Record)
        return writer.WriteRecord(static_cast<const Base::RecordType&>(type), value, {}, true);
    return writer.Write(type, value);
}

} // namespace Engine
