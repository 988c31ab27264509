// Names for the texts in `Lang_txt`, for example `Lang_txt[txt.addToCart]`. The build replaces the names with numbers.

// ---- Used across the app ----

export const descriptionHeading = 10
export const noProducts = 12
export const price = 37
export const user = 40
export const noResults = 74
export const views = 76
export const author = 77
export const createNew = 80
export const basicInformation = 81
export const title = 82
export const description = 83
export const latestAds = 92
export const publicationDate = 133
export const allCities = 137
export const cancel = 147
export const pressToSave = 187
export const generalInformation = 205
export const closed = 236
export const nothingToDisplay = 255
export const accept = 271
export const whatsapp = 290
export const missingRights = 338

// ---- Sections of the app ----

export const laboratories = 2
export const store = 3
export const helpingProfessions = 68
export const buyAndSell = 69
export const appointments = 70
export const forums = 71
export const jobAds = 72
export const suppliers = 73
export const patientFiles = 447
export const newsAndAnnouncements = 448
export const unions = 456

// ---- Store ----

export const storeOffers = 5
export const brand = 7
export const reference = 8
export const stock = 9
export const categoriesAndOffersHidden = 11
export const catalogue = 33
export const orderStage = 34
export const sendOrder = 106
export const confirmOrder = 107
export const quantity = 108
export const noPaymentMethods = 123
export const paymentMethodsDisabled = 124
export const choosePaymentMethod = 125
export const cash = 126
export const credit = 127
export const visaCard = 128
export const paypal = 129
export const usedCredit = 130
export const sentOrders = 138
export const outOfStock = 139
export const favouritesList = 140
export const cart = 141
export const savedProducts = 142
export const productCount = 143
export const totalPrice = 144
export const addToCart = 145
export const removeFromList = 146
export const confirmDeletion = 148
export const cartIsEmpty = 149
export const clearCart = 150

// ---- Suppliers ----

export const ownProducts = 151
export const shopLikes = 152
export const shopPhone = 153
export const shopWhatsapp = 154
export const shopCity = 155
export const shopVisits = 157
export const today = 158
export const allTime = 159
export const productViews = 160
export const activeProducts = 161
export const notSpecified = 162
export const shopInAllCities = 163
export const offers = 164
export const noProductsInSection = 165
export const sections = 166
export const products = 167
export const noDiscountedProducts = 168
export const discountedProducts = 169
export const reduction = 170
export const finalPrice = 171
export const productName = 172
export const productDescription = 173
export const generalSection = 174
export const productSection = 175
export const cannotAddProducts = 176
export const accountDisabled = 177
export const bandwidthExceeded = 178
export const productLimitExceeded = 179
export const paymentProblem = 180
export const agreedPeriodExceeded = 181
export const writeToCustomerService = 182
export const customerService = 183
export const productPublicationRules = 184
export const addSection = 185
export const sectionName = 186
export const addedSections = 188
export const noSections = 189
export const reducedPrice = 190
export const shopHasNoProducts = 191
export const viewBySection = 192
export const offersAndDiscounts = 193
export const noShops = 239
export const sendRequestVia = 242
export const productRequest = 243
export const editProduct = 259
export const deleteProduct = 260

// ---- Publications: ads, products and announcements ----

export const interestedInAd = 79
export const defaultPhoto = 87
export const additionalPhotos = 88
export const remarks = 89
export const publicationRules = 90
export const temporarilyBlocked = 93
export const notYetPublished = 94
export const underReview = 95
export const visibleToAll = 96
export const deleteAd = 97
export const editPhotos = 98
export const editText = 99
export const publishAd = 100
export const inaccurateImage = 101
export const invalidPhoneNumber = 102
export const fakeAd = 103
export const wrongPrice = 104
export const reportSent = 105
export const allAds = 119
export const ownAds = 120
export const adEndDate = 132
export const renewAd = 135
export const editAd = 244
export const newAd = 380
export const draft = 381
export const waiting = 382
export const published = 383
export const backToAllAds = 384

// ---- Ads ----

export const adCity = 75
export const adContacts = 84
export const adPhone = 85
export const adWhatsapp = 86
export const adPrice = 134
export const areaInformation = 136
export const job = 194
export const training = 195
export const generalAnnouncement = 196
export const currentOffer = 198
export const chooseOtherImages = 199

// ---- Laboratories ----

export const noCategoryOrProduct = 1
export const menuProductName = 36
export const chooseFromList = 42
export const menuProducts = 43
export const menuCategories = 44
export const discount = 45
export const activation = 46
export const menuProductDescription = 47
export const sellingPrice = 48
export const noLaboratories = 49
export const workingHours = 56
export const gallery = 57
export const noWorkingHours = 58
export const galleryIsEmpty = 59
export const morning = 60
export const evening = 61
export const startTime = 62
export const endTime = 63
export const add = 121
export const viewProducts = 240
export const noProductsFound = 241
export const clients = 262
export const subscription = 263
export const laboratory = 273
export const practice = 305
export const parcelBox = 389
export const requestPrice = 432
export const interestedInProduct = 433
export const noContactDetails = 434
export const hidePrices = 435
export const showPrices = 436
export const priceOnRequest = 437
export const publicDisplay = 438
export const privileges = 439
export const specialOffers = 440
export const productList = 441
export const editPercentage = 442
export const discountPercentage = 443
export const noClientsInList = 444
export const noClients = 445
export const editPrivilege = 446

// ---- Trades ----

export const tradeCategories = 6
export const services = 51
export const noServices = 55

// ---- Appointments ----

export const appointmentList = 200
export const waitingAppointments = 201
export const comments = 202
export const connectedDevices = 203
export const appointmentSettings = 204
export const websiteLink = 206
export const qrLogin = 207
export const noConnectedDevices = 208
export const noLinkedAccount = 209
export const orCreateAccount = 210
export const noMatchingAccount = 211
export const createAndConnect = 212
export const pressToSelect = 213
export const pageLink = 214
export const confirmAppointment = 215
export const confirmAppointmentDeletion = 216
export const noWaitingAppointments = 217
export const appointmentConfirmed = 219
export const awaitingConfirmation = 220
export const commentCount = 221
export const likeCount = 222
export const appointmentPageVisits = 223
export const profileVisits = 224
export const bookedAppointments = 225
export const appointmentSwitch = 226
export const profileSwitch = 227
export const presentation = 228
export const practiceContacts = 229
export const spokenLanguages = 230
export const socialNetworks = 231
export const treatments = 232
export const diplomasAndTraining = 233
export const openingHours = 234
export const yearsOfExperience = 235
export const appointmentInterval = 237
export const dayOff = 238

// ---- Patients ----

export const patientSettings = 449
export const billing = 450
export const patientFilesTile = 451
export const addPatients = 452
export const allPatients = 453
export const searchPatients = 454
export const patientName = 455

// ---- Unions ----

export const latestNews = 457
export const requestMembership = 458
export const requestingMembership = 459
export const requestCompleted = 460
export const alreadyRequested = 461
export const tryAgainLater = 462
export const memberName = 463
export const members = 464
export const allMembers = 467
export const membershipRequests = 468
export const noRequests = 469
export const noContentYet = 470
export const attachments = 471

// ---- Loyalty points ----

export const loyaltyPoints = 109
export const points = 110
export const reservedBalance = 111
export const currentBalance = 112
export const transfers = 113
export const noConversion = 114
export const verificationInProgress = 115
export const conversionInProgress = 116
export const conversionCap = 117
export const conversionUnderReview = 118

// ---- Administration of the platform ----

export const managementAndStatistics = 245
export const userCount = 246
export const accountCount = 247
export const activationRequests = 250
export const publicationRequests = 251
export const online = 252
export const last24Hours = 253
export const onlineUsers = 254
export const accounts = 256
export const accountsAndUsers = 257
export const users = 258

// ---- Rights of staff members ----

export const subscriptionInformation = 268
export const laboratoryList = 339
export const manageProducts = 340
export const manageProductsInfo = 341
export const manageCategories = 342
export const manageCategoriesInfo = 343
export const dentistInformation = 344
export const cartAndPurchase = 362
export const currentOrders = 363
export const allOrders = 364
export const cartAndPurchaseInfo = 365
export const currentOrdersInfo = 366
export const allOrdersInfo = 367
export const saveChanges = 368
export const laboratoryDetailsInfo = 369
export const laboratoryDetails = 370
export const viewCitiesInfo = 371
export const viewCities = 372
export const viewPricesInfo = 373
export const viewPrices = 374
export const subscriptionSettings = 414
export const subscriptionSettingsInfo = 415
export const subscribedLaboratories = 416
export const subscriptionStatus = 417
export const subscriptionStatusInfo = 418
export const expressParcels = 419
export const expressParcelsInfo = 420
export const outerBoxSettings = 421
export const outgoingParcels = 422
export const outgoingParcelsInfo = 423
export const cancelParcels = 424
export const cancelParcelsInfo = 425
export const createParcels = 426
export const createParcelsInfo = 427
export const arrivedParcels = 428
export const arrivedParcelsInfo = 429
export const expectedParcels = 430
export const expectedParcelsInfo = 431
