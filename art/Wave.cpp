#include "art/Wave.h"

#include <sndfile.h>

#include <cstdlib>

namespace fs = std::filesystem;

void run(const std::string& command) {
    if (std::system((command + " >/dev/null 2>&1").c_str()) != 0)
        throw std::runtime_error("failed: " + command);
}

Wave::Wave(double seconds, int itsSides)
    : sides(itsSides), samples(size_t(std::llround(seconds * RATE)) * size_t(itsSides)) {}

Wave::Wave(const fs::path& file, int itsSides) : sides(itsSides) {
    SF_INFO info{};
    const std::unique_ptr<SNDFILE, int (*)(SNDFILE*)> opened(sf_open(file.c_str(), SFM_READ, &info),
                                                             sf_close);
    if (!opened || info.samplerate != RATE || info.channels > sides)
        throw std::runtime_error("no sound like that: " + file.string());
    samples.resize(size_t(info.frames * sides));
    sf_readf_double(opened.get(), samples.data(), info.frames);
    if (info.channels < sides) // both sides hear the same
        for (size_t i = samples.size(); i-- > 0;) samples[i] = samples[i / 2];
}

void Wave::write(const fs::path& file) const {
    SF_INFO info{};
    info.samplerate = RATE;
    info.channels = sides;
    info.format = SF_FORMAT_WAV | SF_FORMAT_PCM_16;
    const std::unique_ptr<SNDFILE, int (*)(SNDFILE*)> opened(sf_open(file.c_str(), SFM_WRITE, &info),
                                                             sf_close);
    if (!opened) throw std::runtime_error("cannot write " + file.string());
    sf_command(opened.get(), SFC_SET_CLIPPING, nullptr, SF_TRUE);
    sf_write_double(opened.get(), samples.data(), sf_count_t(samples.size()));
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
