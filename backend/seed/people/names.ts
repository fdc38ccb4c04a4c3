/** First and family names for the demo people, as they are common in the country of each tenant. */
import type { DemoTenant } from '../../backend';

/**
 * Holds a French and a British set of names and gives out the one for a tenant's edition. Each set
 * is written as running text and split into arrays once, when the module loads. People.add picks
 * from these arrays with dice, so changing a list can rename people, and the usernames built from
 * their names change too.
 */
interface Names {
  women: string[];
  men: string[];
  families: string[];
}

/**
 * Splits at any run of whitespace, line breaks included, so a name can't contain a space.
 * "Le-Gall" is therefore written with a hyphen, which People.add turns into a space. Without the
 * trim, a leading gap would give an empty name.
 */
const words = (text: string) => text.trim().split(/\s+/);

/**
 * Accents and apostrophes can stay, because mailboxes keep only the letters a to z.
 */
const FRANCE: Names = {
  women:
    words(`Camille Inès Léa Manon Chloé Sarah Julie Marion Pauline Élodie Nadia Aïcha Mathilde Charlotte Anaïs Lucie Océane Clara
    Margaux Fatou Yasmine Sophie Céline Amandine Noémie Justine Audrey Hélène Valérie Sandrine Leïla Mei Agathe Solène Maëlle Rokhaya
    Ewa Giulia Carla Éva Juliette Capucine Salomé Assia Constance Delphine`),
  men: words(`Hugo Lucas Thomas Antoine Julien Nicolas Maxime Karim Mehdi Pierre Romain Quentin Florian Adrien Baptiste Samir Ousmane
    Théo Victor Arthur Gabriel Raphaël Étienne Benoît Vincent Fabien Sébastien Olivier Laurent Yanis Amadou Minh Léo Simon Bastien
    Paolo Tomasz Rayan Gaël Loïc Erwan Malik Damien Cédric Noé Clément`),
  families:
    words(`Martin Bernard Dubois Moreau Laurent Lefèvre Roux Fournier Girard D'Angelo Blanc Guérin Boyer Garnier Chevalier Faure
    Rousseau Gauthier Perrin Morel Robin Masson Marchand Duval Denis Dumont Lemaire Noël Meyer Dufour Brun Blanchard Giraud Rivière
    Arnaud Collet Renard Picard Besson Lacroix Olivier Vidal Caron Rolland Leclerc Benali Diallo Nguyen Traoré Haddad Ferreira Rossi
    Kowalski Lopez Mansouri Cissé Tran Schneider Marty Pons Barbier Jacquet Vasseur Hamon Le-Gall Kerbrat Weber Poirier Maillard`),
};

/**
 * Two people may draw the same full name: freeMailbox then makes the second one emily.jones2.
 */
const BRITAIN: Names = {
  women:
    words(`Amelia Olivia Isla Ava Freya Grace Poppy Emily Ella Ruby Charlotte Alice Florence Phoebe Priya Aisha Zara Niamh Megan
    Bethan Eleanor Harriet Imogen Rosie Hannah Leila Chidinma Yetunde Mei Ananya Fiona Morag Catriona Rhiannon Siân Beatrice Clara
    Martha Naomi Rachel Judith Helen Agnieszka Sofia Esme Tamsin`),
  men: words(`Oliver George Harry Noah Jack Leo Arthur Oscar Theo Archie Henry Joshua Freddie Samuel Rohan Imran Kwame Tunde Callum
    Ewan Rhys Owen Gareth Dylan Finlay Hamish Alasdair Daniel Toby Felix Jasper Edmund Hugh Marcus Nathan Reuben Piotr Matteo Wei
    Arjun Yusuf Elliot Stanley Ralph Rory Conor`),
  families:
    words(`Smith Jones Taylor O'Brien Williams Wilson Davies Evans Thomas Roberts Johnson Walker Wright Robinson Thompson White
    Hughes Edwards Green Hall Wood Harris Clarke Jackson Turner Hill Cooper Morris Ward Moore Baker Bennett Carter Shaw Fraser
    Campbell Stewart Murray Reid Okafor Adeyemi Mensah Patel Khan Ahmed Sharma Begum Nowak Rossi Chen Murphy Byrne Kelly Fletcher
    Marsh Holloway Winters Ashworth Pemberton Lloyd Pritchard Griffiths Sinclair Drummond Barlow Fenwick Hartley Thorne`),
};

export function namesOf(edition: DemoTenant['edition']): Names {
  // Any edition other than tolvarin gets the British names, a newly added one included.
  return edition === 'tolvarin' ? FRANCE : BRITAIN;
}
