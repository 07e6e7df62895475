#pragma once

#include "base/Function.h"
#include "serializer/Serializer.h"

#include <exception>
#include <span>

namespace OrderedSerializer {
class DataClasses;
}

namespace Puzzle {

/// Converts levels, replays and other stored objects to bytes or JSON, and back. Reading never throws: it returns what
/// could be read, and reports problems to the handler or, without one, to the engine's log.
class DataSerializer {
public:
    using OnException = std::function<void(const std::exception&)>;

    /// `classes` are the classes that can be read. They must outlive this object.
    explicit DataSerializer(const OrderedSerializer::DataClasses& classes) : classes(&classes) {}

    static std::vector<std::uint8_t> Serialize(const OrderedSerializer::IDataStruct* data);
    static std::string SerializeJson(const OrderedSerializer::IDataStruct* data);

    /// Returns null if the bytes hold no T.
    template <std::derived_from<OrderedSerializer::IDataStruct> T>
    std::shared_ptr<T> Deserialize(std::span<const std::uint8_t> bytes, const OnException& onException = {}) const {
        return As<T>(Read(bytes, onException), onException);
    }

    /// Returns null if the text holds no T. `onException` is only called if the text cannot be parsed; problems with
    /// its contents go to the engine's log.
    template <std::derived_from<OrderedSerializer::IDataStruct> T>
    std::shared_ptr<T> DeserializeJson(std::string_view json, const OnException& onException = {}) const {
        return As<T>(ReadJson(json, onException), {});
    }

private:
    using Object = std::shared_ptr<OrderedSerializer::IDataStruct>;

    template <class T>
    static std::shared_ptr<T> As(const Object& object, const OnException& onException) {
        auto result = std::dynamic_pointer_cast<T>(object);
        if (object && !result) ReportUnexpected(*object, onException);
        return result;
    }

    Object Read(std::span<const std::uint8_t> bytes, const OnException& onException) const;
    Object ReadJson(std::string_view json, const OnException& onException) const;
    static void ReportUnexpected(const OrderedSerializer::IDataStruct& object, const OnException& onException);

    const OrderedSerializer::DataClasses* classes;
};

} // namespace Puzzle
