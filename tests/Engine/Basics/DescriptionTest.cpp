#include <cxxabi.h>
#include <gtest/gtest.h>

#include <set>

#include "Engine/Basics/Description.h"

namespace Engine {
namespace {

std::string NameOf(const std::type_info& type) {
    const std::unique_ptr<char, decltype(&std::free)> name(abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr),
                                                           &std::free);
    return name.get();
}

/// Collects the names of all direct and indirect base classes, taken from the compiler's type information.
void CollectBases(const std::type_info& type, std::set<std::string>& names) {
    const auto collect = [&](const std::type_info& base) {
        if (names.insert(NameOf(base)).second) CollectBases(base, names);
    };
    if (const auto* single = dynamic_cast<const abi::__si_class_type_info*>(&type)) collect(*single->__base_type);
    if (const auto* several = dynamic_cast<const abi::__vmi_class_type_info*>(&type)) {
        for (unsigned i = 0; i < several->__base_count; ++i) collect(*several->__base_info[i].__base_type);
    }
}

// A missing declaration fails silently: a record is saved but never read, and a service is never found. Base classes
// that no description names do not matter, since nothing looks for them.
TEST(DescriptionTest, EveryClassDeclaresItsBaseClasses) {
    std::set<std::string> named;
    for (const ClassInfo* info : Classes::All()) {
        for (const auto& base : info->bases) named.emplace(base.type->name);
    }
    for (const ClassInfo* info : Classes::All()) {
        std::set<std::string> inherited;
        CollectBases(*info->typeInfo, inherited);
        for (const Type declared : info->AllBases()) inherited.erase(std::string(declared->name));
        for (const std::string& base : inherited) {
            EXPECT_FALSE(named.contains(base))
                << info->type->name << " lacks an is.A<...> in its DESCRIBE for the base class " << base;
        }
    }
}

}  // namespace
}  // namespace Engine
