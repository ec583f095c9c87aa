#include "engine/Picture.h"

#include <gtest/gtest.h>

namespace {
/// A grey JPEG picture of 1024 x 1024 pixels that is built up in so many scans.
std::string greyJpeg(int scans) {
    using namespace std::string_literals;
    std::string file = "\xFF\xD8\xFF\xDB\0\x43\0"s + std::string(64, '\x01')
                       + "\xFF\xC2\0\x0B\x08\4\0\4\0\1\1\x11\0"s // progressive
                       + "\xFF\xC4\0\x14\x00\1"s + std::string(16, '\0') + "\xFF\xC4\0\x14\x10\1"s
                       + std::string(15, '\0') + "\xE0\xFF\xDA\0\x08\1\1\0\0\0\0"s + std::string(2048, '\0');
    for (int i = 1; i < scans; ++i) file += "\xFF\xDA\0\x08\1\1\0\1\x3F\0\0\0"s;
    return file + "\xFF\xD9";
}
}

TEST(Picture, JpegFilesAreReadUnlessTheyTakeForEver) {
    const std::string file = greyJpeg(10);
    EXPECT_EQ(pictureSize(file), std::pair(1024, 1024));
    const auto picture = decodePicture(file);
    ASSERT_TRUE(picture && picture->width == 1024 && picture->height == 1024);
    EXPECT_EQ(std::vector(picture->pixels.end() - 4, picture->pixels.end()),
              (std::vector<uint8_t>{128, 128, 128, 255}));
    EXPECT_FALSE(decodePicture(greyJpeg(1000)));
    for (const size_t cut : {3, 78}) {
        EXPECT_FALSE(pictureSize(file.substr(0, cut))) << cut;
        EXPECT_FALSE(decodePicture(file.substr(0, cut))) << cut;
    }
}
