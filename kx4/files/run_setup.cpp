// The setup of a run for the older parameter arrays.
#include <initializer_list>
#include <string>

#include "kx4/common/parameter_arrays.h"
#include "kx4/files/file_checks.h"
#include "kx4/files/formats.h"
#include "kx4/files/older_readers.h"
#include "kx4/files/packed_names.h"
#include "kx4/files/records.h"
#include "kx4/files/right_hand_sides.h"

namespace torvenix {

namespace {

// The matrix and the right-hand side may share the first of these; the setup file has its own, as
// it stays open while the others are opened.
constexpr int matrix_channel = 7, rhs_channel = 9, setup_channel = 47;

// An index into ipar and the value to store there.
struct Preset {
    int element, value;
};
void set(ints ipar, std::initializer_list<Preset> presets) {
    for (const Preset& preset : presets) ipar(preset.element) = preset.value;
}

// `open` is open_to_read or open_to_write. A failure is told on the screen and does not end the
// run; the callers then stop their setup halfway, keeping what they have stored so far.
bool opened(bool (*open)(int, std::string_view), int channel, std::string_view name) {
    if (open(channel, first_word(name))) return true;
    write_line(screen, "error opening file ", first_word(name));
    return false;
}

/// No menus, and the right-hand side in a file.
void preset_run_from_files(ints ipar) {
    set(ipar, {{element::type_menu, 0},
               {23, 0},
               {116, 0},
               {84, 0},
               {element::rhs_type, rhs_in_file},
               {71, 11},
               {106, 1},
               {110, 12}});
    // Zero stays zero, and any other value becomes 2.
    for (const int word : {114, 115, 119})
        if (ipar(word) != 0) ipar(word) = 2;
    if (ipar(118) == 15) ipar(118) = 14;
}

// Takes columns 1 to 20 of the next line and stores them before anyone tries to open the file. A
// missing line ends the run, unlike a file that cannot be opened.
Text next_name(ints ipar, PackedName place) {
    std::string line;
    if (!read_text(setup_channel, line)) end_after_failed_read(setup_channel, {ReadStatus::at_end});
    const Text name = columns_of(line, 1, 20);
    place.set(ipar, name);
    return name;
}

// The lines are read strictly in this order: input type, matrix name and form, right-hand side
// name and form, output name, one real value, two counts. A new item must be added at the same
// place in the setup file.
void follow_setup_file(ints ipar, reals rpar) {
    if (!opened(open_to_read, setup_channel, packed_setup_name.get(ipar))) return;
    read_line(setup_channel, ipar(element::input_type));

    const Text matrix = next_name(ipar, packed_matrix_name);
    if (!opened(open_to_read, matrix_channel, matrix)) return;
    ipar(element::matrix_channel) = matrix_channel;
    read_line(setup_channel, ipar(element::matrix_form));

    const Text rhs = next_name(ipar, packed_rhs_name);
    // With equal names the file is already open and is not opened again; the right-hand side then
    // follows the matrix on channel 7.
    const bool own_file = first_word(rhs) != first_word(matrix);
    if (own_file && !opened(open_to_read, rhs_channel, rhs)) return;
    ipar(element::rhs_channel) = own_file ? rhs_channel : matrix_channel;
    read_line(setup_channel, ipar(element::rhs_form));

    // The name is read and stored as the argument is evaluated, so ipar holds it even if opening
    // fails.
    if (!opened(open_to_write, run_report, next_name(ipar, packed_output_name))) return;
    ipar(element::output_channel) = run_report;

    read_line(setup_channel, rpar(real_element::first_setup_value));
    // The setup file has one value for both elements.
    rpar(real_element::second_setup_value) = rpar(real_element::first_setup_value);
    read_line(setup_channel, ipar(element::first_setup_count));
    read_line(setup_channel, ipar(element::second_setup_count));
}

// One file supplies matrix and right-hand side, hence the same channel for both. Here a name is
// stored after its file has opened, not before.
void take_fixed_files(ints ipar) {
    ipar(element::input_type) = mixed_hybrid_layout;
    if (!opened(open_to_read, matrix_channel, "data.sro")) return;
    packed_matrix_name.set(ipar, "data.sro");
    set(ipar, {{element::matrix_channel, matrix_channel}, {element::rhs_channel, matrix_channel}});
    if (!opened(open_to_write, run_report, "data.log")) return;
    packed_output_name.set(ipar, "data.log");
    set(ipar,
        {{element::output_channel, run_report}, {element::first_setup_count, 0}, {element::second_setup_count, 0}});
}

}  // namespace

// A mode not listed changes nothing. For the two modes with files the presets come first, so they
// hold even when a file does not open and the rest is skipped.
void runset(ints ipar, reals rpar) {
    enum { by_setup_file = 20, by_fixed_files = 30, by_presets = 40 };
    switch (ipar(element::mode)) {
        case by_setup_file: preset_run_from_files(ipar); return follow_setup_file(ipar, rpar);
        case by_fixed_files: preset_run_from_files(ipar); return take_fixed_files(ipar);
        case by_presets:
            set(ipar, {{element::preconditioner_type, 22},
                       {70, 22},
                       {382, 0},
                       {element::input_type, harwell_boeing_layout},
                       {element::rhs_type, rhs_of_ones},
                       {174, 3},
                       {element::symmetric_ordering, 0},
                       {184, 0}});
            // Sets both real elements to the same value.
            rpar(real_element::drop_tolerance) = rpar(38) = 0.1;
    }
}

}  // namespace torvenix
