#include "art/Wave.h"

#include "base/Digest.h"
#include "base/Files.h"
#include "base/Text.h"

#include <cstdlib>

namespace fs = std::filesystem;

void run(const std::string& command) {
    if (std::system((command + " >/dev/null 2>&1").c_str()) != 0)
        throw std::runtime_error("failed: " + command);
}

Wave::Wave(double seconds, int itsSides)
    : sides(itsSides), samples(size_t(std::llround(seconds * RATE)) * size_t(itsSides)) {}

Wave::Wave(const fs::path& file, int itsSides) : sides(itsSides) {
    const Scratch raw(fs::temp_directory_path() / randomToken(), ".raw");
    run(text("sox '", file.string(), "' -r ", RATE, " -c ", sides, " -e signed -b 16 -t raw ", raw.quoted()));
    const std::string bytes = readFile(raw.path).value();
    for (size_t i = 0; i + 1 < bytes.size(); i += 2)
        samples.push_back(int16_t(uint8_t(bytes[i]) | bytes[i + 1] << 8) / 32768.);
}

void Wave::write(const fs::path& file) const {
    std::string bytes;
    for (const double sample : samples) {
        const auto number = uint16_t(int16_t(std::clamp(sample * 32768, -32768., 32767.)));
        bytes += {char(number & 255), char(number >> 8)};
    }
    const Scratch raw(file, ".raw");
    writeFile(raw.path, bytes);
    run(text("sox -r ", RATE, " -c ", sides, " -e signed -b 16 -t raw ", raw.quoted(), " '", file.string(),
             "'"));
}

double Wave::loudness(double seconds) const {
    const auto length = std::max<size_t>(1, size_t(seconds * RATE)) * sides;
    std::vector<double> power = samples;
    for (int side = 0; side < sides; ++side)
        for (const auto& [b, a] :
             {std::pair{std::array{1.5308412, -2.6509800, 1.1690790}, std::array{-1.6636551, 0.7125954}},
              std::pair{std::array{1., -2., 1.}, std::array{-1.9891697, 0.9891992}}}) {
            double x1 = 0, x2 = 0, y1 = 0, y2 = 0;
            for (size_t i = side; i < power.size(); i += sides) {
                const double x = power[i], y = b[0] * x + b[1] * x1 + b[2] * x2 - a[0] * y1 - a[1] * y2;
                x2 = std::exchange(x1, x), y2 = std::exchange(y1, y), power[i] = y;
            }
        }
    double sum = 0, most = 1e-9;
    for (size_t i = 0; i < power.size(); ++i) {
        sum += power[i] * power[i];
        if (i >= length) sum -= power[i - length] * power[i - length];
        most = std::max(most, sum);
    }
    return -0.691 + 10 * std::log10(most / (double(length) / sides) * (sides == 1 ? 2 : 1));
}

double Wave::peak() const {
    double most = 1e-9;
    for (const double sample : samples) most = std::max(most, std::abs(sample));
    return 20 * std::log10(most);
}
