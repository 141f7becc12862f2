#pragma once

// The album database library.
#include "albumdb/Albums.h"
#include "albumdb/CabinetFile.h"
#include "albumdb/Convert.h"
#include "albumdb/Copy.h"
#include "albumdb/Dustbin.h"
#include "albumdb/InfoDatabases.h"
#include "albumdb/Information.h"
#include "albumdb/Items.h"
#include "albumdb/Relations.h"
#include "albumdb/Search.h"
#include "albumdb/Thumbnails.h"
#include "albumdb/WorkCabinet.h"
