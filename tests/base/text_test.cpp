#include <gtest/gtest.h>

#include "base/date.h"
#include "base/digest.h"
#include "base/numbers.h"

TEST(Numbers, AreReadAlikeEverywhere) {
  EXPECT_EQ(ParseFloat(" +7e0\n"), 7);
  EXPECT_EQ(ParseFloat("-.5"), -0.5f);
  for (const char* text : {"", " ", "12,5", "0x10", "nan", "inf", "1e99", "+-1", "1 2"}) EXPECT_FALSE(ParseFloat(text)) << text;
  EXPECT_EQ(ParseInt(" -12 "), -12);
  EXPECT_FALSE(ParseInt("1.5"));
  EXPECT_EQ(Truncate(-2.9), -2);
  EXPECT_EQ(Truncate(1e30), 2147483647);
  EXPECT_EQ(RoundHalfToEven(2.5), 2);
  EXPECT_EQ(RoundHalfToEven(-3.5), -4);
}

TEST(Digests, AreThoseOfTheServer) {
  EXPECT_EQ(HmacSHA1::CreateToken("The quick brown fox jumps over the lazy dog", "key"), "3nybhbi3iqa8ino29wqQcBydtNk=");
  EXPECT_EQ(HmacSHA1::CreateToken("na\xC3\xAFve", "k\xC3\xA9y"), HmacSHA1::CreateToken("na?ve", "k?y"));
  EXPECT_EQ(MD5::Md5Sum(""), "d41d8cd98f00b204e9800998ecf8427e");
}

TEST(Dates, ComeInManyForms) {
  EXPECT_EQ(ParseDate("1970-01-02"), 86400000);
  EXPECT_EQ(ParseDate("1970-01-01T00:00:01.2509999Z"), 1250);
  EXPECT_EQ(ParseDate("1970-01-01 02:30:00 +02:30"), 0);
  for (const char* text : {"", "1970", "1970-13-01", "1970-02-30", "1970-01-01T25:00:00", "1970-01-01x", "1970-01-01T00:00:00Zx"}) {
    EXPECT_FALSE(ParseDate(text)) << text;
  }
  EXPECT_EQ(WriteDate(1767323045250), "2026-01-02T03:04:05.250Z");
  EXPECT_EQ(ParseDate(WriteDate(-1)), -1);
}
