/*
 * Creates objects beside their reference count, encodes collection counts, and copies, compares
 * and hashes whole objects. The last three write an object's fields into a byte buffer that the
 * thread reuses, then work on those bytes alone. A copy reads them back, a comparison writes both
 * objects one after the other, and a hash mixes them into one number.
 */
#include "serializer/Serializer.h"

#include "serializer/BinaryBackend.h"
#include "serializer/HierarchicalSerializer.h"

#include <algorithm>
#include <cstddef>
#include <stdexcept>
#include <utility>

namespace OrderedSerializer {

namespace {

/// Stored in memory before an object, which it destroys.
struct Holder {
    // Stays null until construction has succeeded. If the constructor throws, the memory is
    // released without destroying an object that never existed.
    IDataStruct* object = nullptr;
    ~Holder() {
        if (object) object->~IDataStruct();
    }
};

// Carries the wanted size into allocate() and the resulting address back out to MakeObject().
struct ExtraMemory {
    std::size_t size;
    void* address = nullptr;
};

/// Allocator that reserves memory for an object after its own allocation.
template <class T>
struct AllocatorWithExtraMemory {
    using value_type = T;
    ExtraMemory* extra; // valid until the allocation

    explicit AllocatorWithExtraMemory(ExtraMemory& extra) : extra(&extra) {}
    // std::allocate_shared() converts the allocator to one for its own internal type. Passing the
    // pointer on lets that copy still report the address to MakeObject().
    template <class Other>
    AllocatorWithExtraMemory(const AllocatorWithExtraMemory<Other>& other) : extra(other.extra) {}

    T* allocate(std::size_t count) {
        constexpr std::size_t alignment = __STDCPP_DEFAULT_NEW_ALIGNMENT__;
        // Rounds up so that the object behind is aligned, too: with an alignment of 16, 40 bytes
        // become 48.
        const std::size_t ownSize = (count * sizeof(T) + alignment - 1) / alignment * alignment;
        auto* const memory = static_cast<std::byte*>(::operator new(ownSize + extra->size));
        extra->address = memory + ownSize;
        return reinterpret_cast<T*>(memory);
    }
    // Must not use `extra`, which pointed to a local variable of MakeObject() that is gone by now.
    void deallocate(T* memory, std::size_t) { ::operator delete(memory); }
    bool operator==(const AllocatorWithExtraMemory&) const = default;
};

} // namespace

std::shared_ptr<IDataStruct> MakeObject(std::size_t size, IDataStruct* (*construct)(void* memory)) {
    ExtraMemory extra{size};
    const auto holder = std::allocate_shared<Holder>(AllocatorWithExtraMemory<Holder>(extra));
    holder->object = construct(extra.address);
    // Shares the count of the holder but points to the object, so the last owner runs ~Holder(),
    // which destroys the object.
    return {holder, holder->object};
}

int IOrderedSerializer::AddCount(int count) {
    // Shifted by one, so null (-1) is stored as 0 and an empty collection as 1. A reader
    // overwrites this value in Add().
    auto stored = std::int32_t(count + 1);
    Add(stored);
    if (!isWriter && stored < 0)
        throw std::out_of_range("A collection of " + std::to_string(stored - std::int64_t(1)) + " elements");
    return stored - 1;
}

int IOrderedSerializer::AddCountOfSet() {
    std::int32_t stored = 0;
    Add(stored);
    // A stored 5 gives 4 elements, and -3 gives -4, which is raised to 0. Subtracting as unsigned
    // avoids signed overflow.
    const auto count = static_cast<std::int32_t>(static_cast<std::uint32_t>(stored) - 1); // the lowest wraps around
    return stored == 0 ? -1 : std::max(count, 0);
}

void IOrderedSerializer::ExpectElements(int remainingElements, std::size_t& remainingData) const {
    const std::size_t previousData = std::exchange(remainingData, Remaining());
    // With 10 bytes left and 1000 elements that take no data, the first call passes, and the
    // second throws because 999 > 10.
    if (remainingData == 0 || (remainingData == previousData && std::size_t(remainingElements) > remainingData))
        throw std::out_of_range("The data ends before a collection");
}

namespace {

/// Writes for CopyDeserializer within the same process: classes are written as pointers.
class CopySerializer final : public HierarchicalSerializer<BinaryWriter> {
    using HierarchicalSerializer::HierarchicalSerializer;
    void WriteClass(const ClassInfo* info) override { writer.Write(info); }
};

class CopyDeserializer final : public HierarchicalDeserializer<BinaryReader> {
    using HierarchicalDeserializer::HierarchicalDeserializer;
    std::optional<const ClassInfo*> ReadClass() override { return reader.Read<const ClassInfo*>(); }
};

/// Writer whose memory is reused by the next ScratchWriter of the same thread.
class ScratchWriter {
public:
    // Leaves an empty writer in `spare`, so a nested use on the same thread gets its own buffer
    // instead of overwriting this one.
    ScratchWriter() : writer(std::exchange(spare, {})) { writer.Clear(); }
    ~ScratchWriter() { spare = std::move(writer); }
    BinaryWriter writer;

private:
    static thread_local BinaryWriter spare;
};
thread_local BinaryWriter ScratchWriter::spare;

} // namespace

std::shared_ptr<IDataStruct> CopyObject(const IDataStruct& source) {
    ScratchWriter scratch;
    CopySerializer(scratch.writer).AddObject(source);
    BinaryReader reader(scratch.writer.Bytes());
    // Can stay empty, because ReadClass() gets the class pointer straight from the bytes.
    static const DataClasses noClasses;
    std::shared_ptr<IDataStruct> copy;
    // Errors that a reader of files would only report must make the copy fail.
    CopyDeserializer deserializer(reader, noClasses, [](auto& error) { throw std::runtime_error(error.what()); });
    deserializer.AddClass(copy);
    return copy;
}

bool AreEqual(const IDataStruct& a, const IDataStruct& b) {
    if (&a.Class() != &b.Class()) return false;
    ScratchWriter scratch;
    CopySerializer(scratch.writer).AddObject(a);
    // Marks where the bytes of `a` end. The view itself is taken after `b` is written, as it must
    // cover both.
    const auto size = scratch.writer.Bytes().size();
    CopySerializer(scratch.writer).AddObject(b);
    const auto bytes = scratch.writer.Bytes();
    return std::ranges::equal(bytes.first(size), bytes.subspan(size));
}

std::uint64_t Hash(const IDataStruct& object) {
    ScratchWriter scratch;
    // Not a CopySerializer, whose class pointers would make the hash differ between runs.
    HierarchicalSerializer(scratch.writer).AddObject(object);
    const auto bytes = scratch.writer.Bytes();

    // Eight bytes at a time; the factor is 2^64 divided by the golden ratio.
    std::uint64_t hash = bytes.size();
    for (std::size_t offset = 0; offset < bytes.size(); offset += 8) {
        std::uint64_t part = 0;
        // The last part may be shorter and is filled up with zeros: 11 bytes give parts of 8 and
        // 3. Starting from the size keeps such zeros distinct from stored ones.
        std::memcpy(&part, bytes.data() + offset, std::min<std::size_t>(8, bytes.size() - offset));
        hash = (hash ^ part) * 0x9E3779B97F4A7C15u;
        // The multiplication carries changes only towards higher bits, so this brings them back
        // down.
        hash ^= hash >> 32;
    }
    return hash;
}

} // namespace OrderedSerializer
