#pragma once

// A cell in a centre band is mostly wider than that band. Dummy cells in the ranks on both sides
// keep room for what reaches into them.
namespace engine {

class YcCenterBand;
class YcGraphObject;
class YcRankBand;
class YcRaster;

// The cell has entered the band. Makes a rank behind it if there is none.
void keepRoomForCell(YcRaster& raster, YcCenterBand& band, const YcGraphObject& cell);
// The cell is about to leave it.
void giveBackRoomOfCell(YcRaster& raster, YcCenterBand& band, const YcGraphObject& cell);
// A new rank has come between a rank and the centre band before that.
void handOverDummyCells(YcRaster& raster, YcRankBand& from, YcRankBand& to);

}  // namespace engine
