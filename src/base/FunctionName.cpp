#include "base/FunctionName.h"

#include <fcntl.h>
#include <link.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cstdint>
#include <span>

namespace vantrel {

namespace {

/// The symbol table of the program's file. Unlike `dladdr`, it also contains static functions. The compiler can move a
/// part of a function to another place, for example the code that throws an exception. The table contains these parts
/// too.
struct SymbolTable {
    std::span<const ElfW(Sym)> Symbols;  // empty if the table can't be read
    const char* Names = nullptr;

    SymbolTable() noexcept {
        const int file = open("/proc/self/exe", O_RDONLY | O_CLOEXEC);
        struct stat status = {};
        fstat(file, &status);
        const void* content = mmap(nullptr, static_cast<size_t>(status.st_size), PROT_READ, MAP_PRIVATE, file, 0);
        close(file);
        if (content == MAP_FAILED) return;
        const auto* start = static_cast<const char*>(content);
        const auto& header = *reinterpret_cast<const ElfW(Ehdr)*>(start);
        const std::span sections(reinterpret_cast<const ElfW(Shdr)*>(start + header.e_shoff), header.e_shnum);
        for (const auto& section : sections) {
            if (section.sh_type != SHT_SYMTAB) continue;
            Symbols = {reinterpret_cast<const ElfW(Sym)*>(start + section.sh_offset),
                       section.sh_size / sizeof(ElfW(Sym))};
            Names = start + sections[section.sh_link].sh_offset;
        }
    }
};

}

const char* FunctionName(const void* address) noexcept {
    static const SymbolTable table;
    const auto position = reinterpret_cast<uintptr_t>(address) - _r_debug.r_map->l_addr;
    // A return address is the position after a call. If the call is the end of a function, this position is outside of
    // the function. So first look for the byte before it. The address itself is only needed if a signal has interrupted
    // the first instruction of a function.
    for (const auto byte : {position - 1, position})
        for (const auto& symbol : table.Symbols)
            if (byte - symbol.st_value < symbol.st_size) return table.Names + symbol.st_name;
    return nullptr;
}

}
