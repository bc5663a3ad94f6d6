#pragma once

namespace app {

// Why an entry was not taken, by the numbers of the texts: see KlBAGlobalDataHolder::getText.
struct RefusalText {
  static constexpr int notWhole = 15078;  // the first three with the field and the value,
  static constexpr int notNumber = 18440;
  static constexpr int notDate = 18441;  // and with an example of what is expected
  static constexpr int notAccepted = 18442;
  static constexpr int closedPicture = 18443;
  static constexpr int fieldGone = 18444;
  static constexpr int ruleBroken = 18445;  // with the record and the rule
  static constexpr int idInUse = 18446;     // with the ID
  static constexpr int idEmpty = 18447;
  static constexpr int invalidData = 18448;
  static constexpr int notStored = 18453;   // with the value
  static constexpr int noDuration = 18457;  // with the field and the value
  static constexpr int recordGone = 18458;
  static constexpr int wrongOrder = 18460;      // with the record and the fields of two dates
  static constexpr int yearOutOfRange = 18461;  // with the field, the value, and two years
  static constexpr int noLinkType = 18462;      // with the value
  static constexpr int nothingToPaste = 18464;
  static constexpr int partlyAccepted = 18465;
  static constexpr int changedMeanwhile = 18466;  // with the value and the present one
  static constexpr int notEnoughWork = 18467;
  static constexpr int notForTyping = 18468;
};

}  // namespace app
