/*
 * Loads n integers from a text file, or from one numbered part of it, over a channel that is
 * closed again after the read.
 */
#include "kx4/driver/mixed_hybrid/integer_file.h"

#include <string>

#include "kx4/common/messages.h"
#include "kx4/common/text.h"
#include "kx4/platform/channels.h"

namespace torvenix {

void mhrdvec(int n, int k, std::string_view fname, std::string_view mode, ints ivec) {
    constexpr int channel = 37;
    std::string file(first_word(fname));
    if (mode.substr(0, 3) == ".p*") {
        // With k = 3 the name `map` becomes `map.p3`; in other modes k has no effect.
        file += ".p" + std::to_string(k);
        write_line(screen, file);
    }
    if (!open_to_read(channel, file)) fail_traced("mhrdvec", 2103);
    read_line(channel, ivec.part(1, n));
    close_channel(channel);
}

}  // namespace torvenix
