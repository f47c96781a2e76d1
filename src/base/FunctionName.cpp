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

/// The table of symbols in the program's file. Unlike `dladdr`, it also contains functions that only one source file
/// can call, and parts of functions that the compiler has separated from them, for example to throw an exception.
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
    // If a function ends with a call that never returns, the return address is already behind the function. So first
    // look for the byte before it. The address itself is only needed if a signal has interrupted the first instruction.
    for (const auto byte : {position - 1, position})
        for (const auto& symbol : table.Symbols)
            if (byte - symbol.st_value < symbol.st_size) return table.Names + symbol.st_name;
    return nullptr;
}

}
