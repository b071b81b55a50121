export interface SeoText {
  /** The name of the category, genre or author. */
  promptWord: string
  title: string
  description: string
}

/** Titles and descriptions of the category, genre and author pages, for search engines. */
export const SeoTexts: Readonly<Record<'category' | 'genre' | 'author', readonly SeoText[]>> = {
  category: [
    {
      promptWord: 'Children',
      title: 'Children’s books to read and listen to',
      description:
        'Short tales about dragons, geese and staircases that yawn. Every story can be read in one evening, and many have a voice that reads along while the words light up.',
    },
    {
      promptWord: 'Short Stories',
      title: 'Short stories for one cup of tea',
      description:
        'Short stories about burglars with good manners, museums of small mistakes and ferries that wait. Read them by level, look up a word when you need it, and be back before the tea is cold.',
    },
    {
      promptWord: 'Novels',
      title: 'Novels with a voice that reads along',
      description:
        'Longer stories to move into: a net loft that cannot work without its reader, and an orchard with very exact accounts. Your place is kept on each of your devices, and so are your notes.',
    },
    {
      promptWord: 'Drama',
      title: 'Plays to read aloud, alone or with friends',
      description:
        'Plays with small casts, a lot of weather and clear stage directions. Share out the parts, read them aloud, and find out what a lighthouse inspector does when nobody has lit the lamp.',
    },
    {
      promptWord: 'Verse',
      title: 'Verse for reading aloud, line by line',
      description:
        'Poems about bakers at night and kettles with something to say. Line breaks stay where the poet put them, on a phone as well as on a wide screen, and some poems are read to you.',
    },
    {
      promptWord: 'Ideas',
      title: 'Essays and ideas in everyday language',
      description:
        'Thoughts that are too long for a letter and too short for a theory. Calm essays about patience, waiting and other things that everybody does and few people talk about.',
    },
    {
      promptWord: 'History',
      title: 'History of towns that are on no map',
      description:
        'Bridges that were paid for in bread and towns that moved uphill: history as it might have happened, told with dates, prices and a straight face. For readers who like to know how things are done.',
    },
    {
      promptWord: 'Science',
      title: 'Science in plain words, for curious readers',
      description:
        'How a seed knows the time and what a handful of sand can tell. Short science essays that explain one thing well, with a vocabulary that learners of English can follow.',
    },
    {
      promptWord: 'Religion',
      title: 'Parables and talks from many traditions',
      description:
        'Parables and talks about bowls, silence and neighbours. Quiet texts that ask more than they answer, to be read slowly, with room for notes of your own in the margin.',
    },
    {
      promptWord: 'Hindu',
      title: 'Hindu writings to read, search and compare',
      description:
        'Read Hindu writings in English, search them for a word or a thought, and put passages side by side. Notes and quotations stay with the text, wherever you open it next.',
    },
    {
      promptWord: 'Zoroastrian',
      title: 'Zoroastrian hymns and texts in English',
      description:
        'Hymns, prayers and commentaries of the Zoroastrian tradition in English translation. Search the whole shelf at once, mark what speaks to you and share a passage with its source.',
    },
    {
      promptWord: 'Judaism',
      title: 'Jewish writings to read, search and share',
      description:
        'Scripture, commentary and stories of the Jewish tradition in English. Find a verse by its words, read it where it stands, and keep what you have found in a collection of your own.',
    },
    {
      promptWord: 'Jainism',
      title: 'Jain teachings and stories in translation',
      description:
        'Teachings, stories and rules of the Jain tradition, translated into English. Read them in the order of the books or follow a single word through all of them.',
    },
    {
      promptWord: 'Confucian',
      title: 'Confucian classics, one saying at a time',
      description:
        'Sayings, conversations and commentaries of the Confucian tradition in English. Short sections make it easy to read a little each day and to come back to a line that stayed with you.',
    },
    {
      promptWord: 'Buddhist',
      title: 'Buddhist discourses, verses and stories',
      description:
        'Discourses, verses and birth stories of the Buddhist tradition in English translation. Search across all of them, compare what was said, and take notes beside the text.',
    },
    {
      promptWord: 'Tao',
      title: 'Taoist classics in English translation',
      description:
        'The short chapters of the Taoist classics, with the stories that grew around them. Read one in a minute, leave it for a day, and find it again where you left it.',
    },
    {
      promptWord: 'Christian',
      title: 'Christian scripture, letters and sermons',
      description:
        'Scripture, letters, prayers and sermons of the Christian tradition in English. Look for a passage by any of its words, read what comes before and after it, and share it with a short link.',
    },
    {
      promptWord: 'Islam',
      title: 'Islamic texts to read, listen to and search',
      description:
        'Scripture, traditions and poetry of Islam in English translation. Search by word or phrase, read each passage in its place, and collect what belongs together.',
    },
    {
      promptWord: 'Bahá’í',
      title: 'Bahá’í writings, prayers and histories',
      description:
        'Writings, prayers and histories of the Bahá’í Faith in English. Read them or listen to them, find passages on a subject, and keep your own collections of quotations.',
    },
  ],
  genre: [
    {
      promptWord: 'Humour',
      title: 'Humorous books: people who mean well',
      description:
        'Geese that refuse to queue, lifts with questions and burglars who stay for dessert. Funny stories for children and for those who read to them, sorted by reading level.',
    },
    {
      promptWord: 'Family Life',
      title: 'Books about family life and its biscuits',
      description:
        'Brothers with half a map each, grandfathers in loud shoes and one plate too many on the table. Stories about the people who know where you keep the biscuits.',
    },
    {
      promptWord: 'City Life',
      title: 'City stories: umbrellas, keys and pianos',
      description:
        'Stories from stairwells, benches and trams, where neighbours hear more of each other than they admit. Short enough for the journey to work, even with a stop in between.',
    },
    {
      promptWord: 'Essay',
      title: 'Essays that explain one thing well',
      description:
        'Short essays on seeds, sand and the art of waiting. Each takes one small subject and looks at it until it is interesting, in words that learners can follow.',
    },
    {
      promptWord: 'Animals',
      title: 'Animal stories for children and grown-ups',
      description:
        'A walrus who needs a bath, a goose with principles and a snail that carries the post. Animal stories in simple English, some of them with a voice that reads along.',
    },
    {
      promptWord: 'Plants',
      title: 'Stories and essays about plants',
      description:
        'Buttons planted in rows, a glasshouse at night and seeds that can tell the time. Fiction and science for people who talk to their plants and would like an answer.',
    },
    {
      promptWord: 'Work',
      title: 'Stories about work and those who do it',
      description:
        'Night shifts, orchard accounts and a lift that wonders why it goes up. Stories about what people do all day, and what they think of while they do it.',
    },
    {
      promptWord: 'Friendship',
      title: 'Stories about friendship, old and new',
      description:
        'A borrowed storm, a box of lemons and the last ferry but one: friendships that begin by accident and are kept on purpose. Good to read together, and to talk about afterwards.',
    },
    {
      promptWord: 'Bedtime',
      title: 'Bedtime stories that end with a yawn',
      description:
        'Quiet stories with sleepy stairs, napping dragons and mended blankets. They take five to ten minutes, get slower towards the end, and do not mind being read again.',
    },
    {
      promptWord: 'Fantasy',
      title: 'Gentle fantasy for a single evening',
      description:
        'Libraries that lend weather, scales that weigh words and a dragon who will not lie down. Fantasy without wars, for children and for adults who have had a long day.',
    },
    {
      promptWord: 'Sea Stories',
      title: 'Sea stories: harbours, ferries and lamps',
      description:
        'Harbours, ferries and lighthouses, and the weather between them. Stories and a play about people who live by the timetable of the tide, with plenty of wool and soup.',
    },
    {
      promptWord: 'Travel',
      title: 'Travel stories for those who stay at home',
      description:
        'Trains that like puddles and boots that have seen too much. Short travel stories that begin at a front door, get lost on the way, and are home in time for supper.',
    },
    {
      promptWord: 'Food',
      title: 'Stories with food in them, and some recipes',
      description:
        'Bread that paid for a bridge and a caramel that stopped a burglary. Stories best not read on an empty stomach, with all the words you need in a kitchen.',
    },
    {
      promptWord: 'Adventure',
      title: 'Adventure stories with soup at the end',
      description:
        'Half a map, a tall chair and a page that must be found before noon. Adventures for readers who like their heroes brave, a little worried and well provided with soup.',
    },
    {
      promptWord: 'Market Tales',
      title: 'Market tales of lemons, scales and words',
      description:
        'Stories from the market, where everything has its price and some things should not. Among lemons, scales and early mornings, people find out what they owe each other.',
    },
    {
      promptWord: 'Inventions',
      title: 'Stories of inventions that nearly worked',
      description:
        'A bridge that was paid for in bread, a town on rollers, and the people who were sure that it could be done. History and invention for readers who like to look under the lid.',
    },
    {
      promptWord: 'Town Life',
      title: 'Small-town stories with large ambitions',
      description:
        'Clockmakers on holiday and whole towns on their way uphill. Stories about places where everybody knows everybody, and where that helps more often than it hurts.',
    },
    {
      promptWord: 'Poetry',
      title: 'Poems to read aloud, alone or to a kettle',
      description:
        'Poems in rhyme and out of it, about bread, steam and the hours when others sleep. Each line stands as it was written, and a voice shows how it wants to be read.',
    },
    {
      promptWord: 'Nature',
      title: 'Nature writing on the smallest of things',
      description:
        'What a handful of sand has been, and where it is going. Nature writing that begins at your feet and ends with the mountains, in short sentences and with real facts.',
    },
    {
      promptWord: 'Talk',
      title: 'Talks to read slowly, with room to think',
      description:
        'Talks that were meant for a small room: on silence, on listening and on what is left when both are done well. Read them at the speed of a speaker who is in no hurry.',
    },
    {
      promptWord: 'Comedy',
      title: 'Comedies to read aloud, part by part',
      description:
        'A comedy for a small cast and a large coat. Share out the parts among friends or take them all yourself: the pauses are marked, and the storm is easy to play.',
    },
    {
      promptWord: 'Music',
      title: 'Stories about music and the neighbours',
      description:
        'A piano on the third floor, and everybody who hears it. Stories about music for people who play, for people who listen, and for those who live on the second floor.',
    },
    {
      promptWord: 'Parable',
      title: 'Parables that leave the answer to you',
      description:
        'Old-fashioned little stories with two bowls, one question and no moral at the end. They can be read in three minutes, and may take the rest of the week.',
    },
    {
      promptWord: 'Letters',
      title: 'Stories told in letters, stamps included',
      description:
        'Two people, one stamp, and a misunderstanding that gets better with each reply. Stories in letters for everybody who misses the sound of the letter box.',
    },
  ],
  author: [
    {
      promptWord: 'Linnet Arkwell',
      title: 'Linnet Arkwell: books, stories, recordings',
      description:
        'Linnet Arkwell writes about people who are good at one thing and worried about another. Read or listen to “The Tall Chair”, her story of a net loft that cannot work without its reader, and her shorter tales.',
    },
    {
      promptWord: 'Osric Pennifold',
      title: 'Osric Pennifold: tales from a library van',
      description:
        'Osric Pennifold drove a mobile library and told stories at every stop. Read “The Weather Library”, “The Boy Who Planted Buttons” and other tales that children have corrected.',
    },
    {
      promptWord: 'Harmen Quillow',
      title: 'Harmen Quillow: histories of lost towns',
      description:
        'Harmen Quillow is a historian of towns that nobody else has been able to find. Read how one of them paid for its bridge in bread, and how another walked uphill.',
    },
    {
      promptWord: 'Emeka Lorne',
      title: 'Emeka Lorne: short stories of everyday life',
      description:
        'Emeka Lorne writes short stories about benches, boots and plates, and about the people who share them. Simple words, few pages, and a last line that stays.',
    },
    {
      promptWord: 'Mirela Pike',
      title: 'Mirela Pike: science in a few clear pages',
      description:
        'Mirela Pike explains how a seed tells the time and what a handful of sand remembers. Her essays use everyday words, real facts and not one formula.',
    },
    {
      promptWord: 'Pim Osterley',
      title: 'Pim Osterley: funny stories for children',
      description:
        'Pim Osterley knows how to wash a walrus and how to put a dragon to bed. Funny stories in very simple English, made for reading aloud in funny voices.',
    },
    {
      promptWord: 'Ruth Ambry',
      title: 'Ruth Ambry: parables and quiet talks',
      description:
        'Ruth Ambry writes parables and talks that leave room for the reader. Begin with “The Two Bowls”, and keep “A Talk on Silence” for an evening without plans.',
    },
    {
      promptWord: 'Odette Fairbrass',
      title: 'Odette Fairbrass: crime, with dessert',
      description:
        'Odette Fairbrass writes about crimes that end at the kitchen table. Read “Crème Caramel for Burglars”, a short story with good manners and an even better recipe.',
    },
    {
      promptWord: 'Jorinde Ahlbeck',
      title: 'Jorinde Ahlbeck: stories in easy German',
      description:
        'Jorinde Ahlbeck tells school stories in clear, easy German. Read or listen to “Das Fahrrad auf dem Dach” and find out how the bicycle got onto the roof, and who will bring it down.',
    },
    {
      promptWord: 'Pilar Umbrey',
      title: 'Pilar Umbrey: stories of rain and lemons',
      description:
        'Pilar Umbrey writes about umbrellas, lemons and ferries, and about strangers who become neighbours. Warm short stories for learners who want real conversations.',
    },
    {
      promptWord: 'Алевтина Броднева',
      title: 'Алевтина Броднева: рассказы о реке и людях',
      description:
        'Алевтина Броднева пишет короткие рассказы о маленьких городах, где у каждого есть дело и своё мнение о погоде. Читайте «Кто чинит реку»: историю о воде, терпении и хороших соседях.',
    },
    {
      promptWord: 'Ivo Marlowe-Dass',
      title: 'Ivo Marlowe-Dass: essays on patience',
      description:
        'Ivo Marlowe-Dass writes essays about things that take time. “On Waiting Well” asks when patience is a virtue and when it is only a habit, in sentences worth waiting for.',
    },
    {
      promptWord: 'نداء الورّاق',
      title: 'نداء الورّاق: قصص للأطفال عن البيت والجيران',
      description:
        'تكتب نداء الورّاق قصصًا قصيرة للأطفال عن العائلة والصداقة والجيران. اقرأوا «شجرة بين بيتين»، وهي حكاية عن شجرة واحدة وبيتين وسؤال بسيط: لمن الثمار؟ لغة سهلة وجمل قصيرة.',
    },
    {
      promptWord: 'Wenna Tolliver',
      title: 'Wenna Tolliver: plays and holiday stories',
      description:
        'Wenna Tolliver writes plays and stories about people with very precise jobs. Meet a lighthouse inspector, a clockmaker on holiday and two letters that had to share a stamp.',
    },
    {
      promptWord: 'Dorrie Vane',
      title: 'Dorrie Vane: poems and bedtime stories',
      description:
        'Dorrie Vane writes for the late hours: poems about kettles and bakers, and bedtime stories in which even the stairs are tired. Some of them are read to you, word by word.',
    },
    {
      promptWord: 'Casimir Thrale',
      title: 'Casimir Thrale: novels of honest accounts',
      description:
        'Casimir Thrale writes about scales, keys and accounts, and about what cannot be weighed. Read “The Orchard Accounts”, a family novel in which every apple is counted.',
    },
    {
      promptWord: 'Tamsin Garrowby',
      title: 'Tamsin Garrowby: lifts, pianos, questions',
      description:
        'Tamsin Garrowby writes stories that happen between two floors. A lift asks why, a piano changes a whole house, and the neighbours are never quite the same afterwards.',
    },
    {
      promptWord: 'Various',
      title: 'Books by various authors, in one place',
      description:
        'Collections and stories by several hands: a museum of small mistakes, and an almanac to listen to between one shore and the other. Good places to meet a new author.',
    },
  ],
}
