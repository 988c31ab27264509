// Names for the texts in `Lang_txt_G`, for example `Lang_txt_G[txtG.city]`. The build replaces the names with numbers.

// ---- Used across the app ----

export const select = 7
export const city = 8
export const next = 10
export const phone = 20
export const confirm = 25
export const wrongCode = 30
export const hour = 77
export const quickAccessMenu = 89
export const remove = 95
export const district = 97
export const goBack = 125
export const list = 130
export const whatsapp = 159
export const saveChanges = 184
export const cancel = 187
export const retry = 188
export const phoneNumber = 193
export const emailAddress = 194
export const serviceSuspended = 201
export const comeBackLater = 202
export const nothingToDisplay = 207
export const save = 212
export const addNew = 225
export const searchByName = 234

// ---- Updates, connection and permissions ----

export const newVersion = 1
export const newVersionAvailable = 2
export const pressUpdate = 3
export const update = 4
export const noticeTitle = 14
export const underMaintenance = 15
export const maintenanceEnds = 16
export const installUpdates = 110
export const appWillClose = 111
export const unsupportedDevice = 112
export const message = 113
export const serverError = 114
export const notConnectedToServices = 115
export const tryAgainLater = 116
export const code = 117
export const internetError = 118
export const notConnectedToNetwork = 119
export const activateNetwork = 120
export const authorisationError = 121
export const phoneBanned = 122
export const tryAnotherPhone = 123
export const requiredSettings = 164
export const missingPermissions = 165
export const reinstallApp = 166
export const noCategoryOrProduct = 208
export const notificationsPurpose = 209
export const activateNotifications = 210

// ---- First start: language, country and access ----

export const languageAndCountry = 5
export const chooseLanguage = 6
export const chooseCountry = 9
export const logInAsGuest = 167
export const logInOrCreateAccount = 168
export const guest = 169
export const yourAccount = 170
export const acceptAndContinue = 172

// ---- Verification of phone numbers and e-mail addresses ----

export const verificationBySms = 21
export const phoneRequired = 22
export const enterPhoneNumber = 23
export const example = 24
export const editContact = 26
export const availableAfter = 27
export const verificationCode = 28
export const enterCode = 29
export const resendSms = 31
export const newPhoneNumber = 34
export const email = 40
export const verificationByEmail = 41
export const enterEmail = 42
export const resendEmail = 44
export const editEmail = 45
export const qrCode = 46
export const activatedByAdvisor = 47
export const emailRequired = 176
export const phoneDataNotice = 178
export const emailDataNotice = 179

// ---- Consent ----

export const privacyPolicyLink = 173
export const generalTerms = 174
export const readAndAccept = 175
export const acceptDocument = 177

// ---- Photos and positions ----

export const gpsPosition = 49
export const locationDataNotice = 181
export const selectLocation = 182
export const exactLocation = 183
export const locationUnknown = 185
export const activateGps = 186
export const uploadingImage = 203
export const savingImage = 204
export const imageUploadError = 205
export const imageSaveError = 206

// ---- Users: registration and login ----

export const userAccount = 48
export const completeAllFields = 53
export const firstName = 54
export const lastName = 55
export const birthDate = 56
export const day = 57
export const month = 58
export const year = 59
export const register = 60
export const choosePin = 61
export const userLogin = 63
export const errorNumber = 64
export const logIn = 66
export const lockedWithPin = 67
export const openAccess = 68
export const newUser = 70
export const logInAsUser = 71
export const enterPin = 74
export const checkingPin = 75
export const retryPin = 76
export const tryAgainIn = 78
export const error = 79
export const accountCreatedToday = 82
export const identificationCode = 84
export const sex = 96
export const hiddenAccount = 105
export const hiddenAccountList = 106
export const noHiddenAccounts = 107
export const logOut = 124
export const userList = 160
export const repeatPin = 191
export const name = 197
export const pin = 198

// ---- Accounts: choice and creation ----

export const accountClosed = 65
export const awaitingActivation = 80
export const suspendedByAdministrator = 81
export const pleaseWait = 83
export const mainAccount = 87
export const secondaryAccount = 88
export const accountList = 151
export const chooseAccountType = 152
export const accountType = 153
export const createAccount = 154
export const qrInvitationHint = 155
export const qrInvitation = 156
export const commercialName = 157
export const firstPhoneNumber = 158
export const locationRequired = 161
export const changesNeedApproval = 162
export const newAccount = 199
export const newAccountHint = 200

// ---- Home ----

export const appDownloadLink = 103
export const goToAd = 163

// ---- Settings ----

export const noSupervisors = 86
export const accountSettings = 90
export const accountNumber = 91
export const activeAccount = 92
export const suspendedAccount = 93
export const supervisorList = 94
export const generalSettings = 98
export const edit = 99
export const supervisors = 101
export const privacyPolicy = 102
export const followUsTitle = 104
export const userSettings = 108
export const hideAccount = 109
export const language = 128
export const nightMode = 129
export const addSupervisorByQr = 131
export const hiddenAccountNotListed = 132
export const hiddenAccountNeedsPin = 133
export const hideAccountSwitch = 134
export const accountInformation = 135
export const paymentInformation = 136
export const profilePicture = 137
export const personalInformation = 138
export const contactInformation = 139
export const accountProtection = 140
export const verifyAccount = 141
export const messagesAndNotices = 142
export const technicalSupport = 143
export const version = 144
export const aboutUs = 145
export const followUs = 146
export const questionsAndAnswers = 147
export const shareApp = 148
export const rateApp = 149
export const deleteAccount = 171
export const generalInformation = 180
export const currentPin = 189
export const newPin = 190
export const changePin = 192
export const logo = 195
export const notifications = 196
export const permissions = 219
export const generalRights = 222
export const guide = 223
export const noInformation = 224
export const transferAccount = 227
export const transferWarning = 228
export const transferIsFinal = 229
export const saveAndLogOut = 230

// ---- Laboratories, practices and patients ----

export const website = 213
export const address = 214
export const practicePhone = 215
export const minutes = 216
export const addToList = 226
export const patientArea = 231
export const secretCode = 232
export const addPatient = 233

// ---- Unions ----

export const awaitingApproval = 235
export const beingEdited = 236
