/**
 * The words that the ATS score knows. All are lower case and hold only characters that survive
 * `normalizeAtsText`, so they are compared with normalised text as they stand.
 */

function list(text: string): string[] {
  // Entries are separated by a comma plus whitespace, so a line break with its indentation
  // separates them just as a single space does, and the lists can be wrapped freely. A comma with
  // no whitespace after it stays inside its term, and so do inner spaces: "c#, visual basic,", a
  // new line and "vb.net" give "c#", "visual basic" and "vb.net". The trim keeps the line breaks
  // next to the backticks off the first and last terms. The last term must have no comma after it,
  // because the split would leave that comma attached. Repeated terms are kept here, in written
  // order; only the callers that build a Set drop them.
  return text.trim().split(/,\s+/);
}

/** Tools, languages, platforms and practices. Their order decides ties between equally frequent ones. */
export const hardSkillTerms = list(`
  javascript, js, typescript, ts, python, java, c, c#, c++, cpp, go, golang, rust, swift, kotlin, ruby, php,
  scala, r, matlab, perl, bash, shell, powershell, objective-c, dart, elixir, clojure, haskell, lua, fortran,
  cobol, groovy, erlang, f#, ocaml, nim, zig, v, crystal, d, ada, prolog, lisp, scheme, racket, smalltalk,
  assembly, asm, vba, vb.net, visual basic, coldfusion, abap, react, react.js, reactjs, vue, vue.js, vuejs,
  angular, angularjs, next.js, nextjs, nuxt, nuxt.js, svelte, sveltekit, solid, solidjs, qwik, astro, remix,
  gatsby, ember, backbone, jquery, alpine.js, alpinejs, htmx, webassembly, wasm, html, html5, css, css3, sass,
  scss, less, stylus, postcss, tailwind, tailwindcss, bootstrap, material ui, material-ui, mui, chakra ui,
  ant design, shadcn, radix ui, headless ui, styled-components, emotion, css-in-js, stitches, webpack, vite,
  parcel, rollup, esbuild, turbopack, snowpack, babel, eslint, prettier, stylelint, storybook, chromatic,
  playwright, redux, redux toolkit, rtk query, zustand, recoil, jotai, mobx, xstate, tanstack query,
  react query, swr, apollo client, urql, graphql, rest, restful, soap, websocket, webrtc, pwa, service worker,
  web components, custom elements, lit, ionic, capacitor, cordova, node.js, nodejs, express, express.js,
  fastify, hono, koa, hapi, nestjs, nest.js, adonis, feathers, loopback, strapi, directus, fastapi, django,
  flask, starlette, tornado, bottle, pyramid, aiohttp, spring, spring boot, spring mvc, spring security,
  quarkus, micronaut, vert.x, play, akka, rails, ruby on rails, sinatra, hanami, asp.net, asp.net core, .net,
  dotnet, laravel, symfony, slim, lumen, codeigniter, cake php, cakephp, phalcon, zend, yii, fiber, gin, echo,
  actix, rocket, axum, warp, tide, phoenix, elixir phoenix, ktor, grails, jhipster, jooby, dropwizard,
  helidon, react native, flutter, ios, android, xcode, android studio, expo, xamarin, maui, jetpack compose,
  swiftui, uikit, core data, room, realm, sqlite, push notifications, apns, fcm, firebase cloud messaging,
  sql, mysql, postgresql, postgres, sql server, mssql, oracle, mariadb, sybase, db2, access, h2, hsqldb,
  cockroachdb, yugabytedb, mongodb, mongoose, dynamodb, cosmosdb, firestore, firebase, supabase, couchdb,
  couchbase, fauna, cassandra, scylladb, hbase, bigtable, redis, memcached, dragonfly, keydb, elasticsearch,
  opensearch, solr, algolia, meilisearch, typesense, neo4j, arangodb, tigergraph, dgraph, influxdb,
  timescaledb, questdb, clickhouse, snowflake, bigquery, redshift, databricks, delta lake, iceberg, hudi,
  dremio, starburst, prisma, sequelize, typeorm, hibernate, sqlalchemy, active record, drizzle, kysely, knex,
  mikro-orm, peewee, aws, amazon web services, amazon s3, ec2, lambda, ecs, eks, iam, cloudfront, route 53,
  rds, aurora, sqs, sns, ses, sagemaker, bedrock, cognito, api gateway, cloudwatch, cloudtrail, vpc, azure,
  microsoft azure, azure devops, azure functions, azure ad, azure kubernetes service, aks, azure blob storage,
  cosmos db, gcp, google cloud, google cloud platform, google kubernetes engine, gke, cloud run,
  cloud functions, cloud storage, vertex ai, pub/sub, dataflow, dataproc, apigee, heroku, vercel, netlify,
  render, render.com, railway, planetscale, cloudflare, cloudflare workers, cloudflare pages, fastly, akamai,
  digitalocean, linode, vultr, hetzner, ovh, alibaba cloud, docker, docker compose, kubernetes, k8s, helm,
  kustomize, flux, argo cd, argocd, flux cd, terraform, terragrunt, pulumi, cdk, cloudformation, ansible,
  chef, puppet, salt, saltstack, vagrant, packer, jenkins, github actions, gitlab ci, gitlab, circleci,
  travis ci, bitbucket pipelines, teamcity, bamboo, drone, tekton, argo workflows, prometheus, grafana,
  alertmanager, loki, tempo, jaeger, zipkin, datadog, new relic, dynatrace, splunk, elastic stack, elk, nginx,
  apache, caddy, traefik, istio, linkerd, envoy, consul, vault, linux, ubuntu, debian, centos, rhel, fedora,
  alpine, arch linux, bash scripting, shell scripting, powershell scripting, python scripting,
  infrastructure as code, iac, gitops, devsecops, platform engineering, site reliability, sre,
  incident management, runbooks, on-call, machine learning, ml, deep learning, dl, neural networks,
  neural network, nlp, natural language processing, computer vision, cv, reinforcement learning, rl,
  supervised learning, unsupervised learning, semi-supervised learning, transfer learning, fine-tuning,
  prompt engineering, rag, retrieval augmented generation, tensorflow, tf, pytorch, torch, keras, jax, flax,
  paddle, mxnet, scikit-learn, sklearn, xgboost, lightgbm, catboost, random forest, gradient boosting, svm,
  support vector machine, linear regression, logistic regression, k-means, dbscan, pca, t-sne, umap,
  hugging face, transformers, bert, gpt, llm, large language model, openai, anthropic, langchain, llamaindex,
  llama index, langraph, vector database, vector store, pinecone, weaviate, chroma, qdrant, milvus, pandas,
  numpy, scipy, matplotlib, seaborn, plotly, bokeh, altair, jupyter, jupyter notebook, jupyterlab, colab,
  kaggle, data science, data engineering, data analysis, data analytics, data visualization, etl, elt,
  data pipeline, data warehouse, data lake, data lakehouse, spark, pyspark, hadoop, mapreduce, kafka,
  kafka streams, flink, storm, airflow, apache airflow, prefect, dagster, luigi, dbt, dbt core, tableau,
  power bi, looker, metabase, superset, qlik, sisense, synapse, fabric, mlflow, kubeflow, azure ml,
  weights and biases, wandb, feature store, feast, tecton, hopsworks, model serving, triton, statistics,
  statistical analysis, a/b testing, hypothesis testing, regression analysis, time series, forecasting,
  anomaly detection, jest, vitest, mocha, jasmine, ava, tape, cypress, selenium, puppeteer, webdriverio,
  nightwatch, pytest, unittest, nose2, robot framework, behave, cucumber, junit, testng, mockito, spock,
  testing library, react testing library, enzyme, k6, locust, gatling, jmeter, artillery, vegeta, sonarqube,
  sonar, codecov, coveralls, istanbul, nyc, c8, unit testing, integration testing, e2e testing,
  end-to-end testing, contract testing, snapshot testing, visual testing, load testing, performance testing,
  stress testing, tdd, bdd, atdd, git, github, bitbucket, jira, confluence, notion, linear, asana, trello,
  monday.com, basecamp, clickup, shortcut, figma, sketch, zeplin, invision, framer, adobe xd, miro, figjam,
  postman, insomnia, thunder client, swagger, openapi, redoc, slack, teams, discord, zoom, loom, oauth,
  oauth2, jwt, json web token, openid connect, oidc, saml, sso, ldap, active directory, ad, kerberos, mfa,
  2fa, totp, ssl, tls, https, certificates, pki, hsts, cors, csrf, xss, sql injection, owasp,
  penetration testing, pen testing, ethical hacking, vulnerability scanning, nessus, burp suite, metasploit,
  nmap, wireshark, siem, sentinel, crowdstrike, palo alto, fortinet, checkpoint, zero trust, sast, dast, sca,
  sbom, cve, cwe, soc 2, gdpr, hipaa, pci dss, iso 27001, nist, fedramp, ccpa, encryption, aes, rsa, hashing,
  sha, bcrypt, argon2, key management, microservices, microservice, monolith, monolithic, service mesh,
  event-driven, event sourcing, cqrs, saga pattern, outbox pattern, domain-driven design, ddd,
  hexagonal architecture, clean architecture, solid principles, design patterns, gang of four, serverless,
  faas, baas, jamstack, headless, api-first, grpc, protobuf, thrift, avro, messagepack, cap theorem,
  distributed systems, consensus, raft, paxos, distributed tracing, service discovery, load balancing,
  circuit breaker, message queue, message broker, event bus, rabbitmq, activemq, nats, zeromq, redis streams,
  ci/cd, cicd, continuous integration, continuous delivery, continuous deployment, agile, scrum, kanban, lean,
  extreme programming, xp, safe, devops, mlops, llmops, finops, dataops, observability, monitoring, logging,
  tracing, metrics, slos, slas, slis, shopify, salesforce, hubspot, marketo, pardot, eloqua, wordpress,
  drupal, joomla, contentful, sanity, storyblok, prismic, ghost, webflow, wix, squarespace, magento,
  woocommerce, prestashop, sap, oracle erp, netsuite, workday, servicenow, zendesk, freshdesk, microstrategy,
  domo, twilio, sendgrid, mailchimp, stripe, paypal, braintree, adyen, square, mapbox, google maps, leaflet,
  arcgis, geospatial, unity, unreal engine, godot, three.js, threejs, babylon.js, webgl, opengl, electron,
  tauri, nw.js, qt, gtk, wxwidgets, winforms, wpf, avalonia, blockchain, ethereum, solidity, web3, defi, nft,
  smart contracts, ar, vr, xr, augmented reality, virtual reality, mixed reality, tcp/ip, dns, dhcp, http,
  http/2, http/3, quic, vpn, proxy, reverse proxy, cdn, load balancer, firewall, nat, bgp, ospf, networking,
  network security, tcpdump
`);

/**
 * Spellings and phrases are listed one by one, because building the list derives no variants:
 * "problem solving" stands beside "problem-solving", and "cross-functional" beside the longer
 * "cross-functional collaboration". Being listed here does not keep a term out of the other lists.
 * "networking" is also in `hardSkillTerms`, "vision" is also in `atsStopWords`, and "manager" and
 * "director" are also in `genericTitleWords`. A change to such a word in one list leaves the
 * others as they were, so look for it in all of them before adding, moving or removing it.
 */
export const softSkillTerms = list(`
  communication, verbal communication, written communication, presentation skills, public speaking,
  storytelling, active listening, interpersonal skills, documentation, technical writing, report writing,
  copywriting, editing, leadership, team leadership, people management, people leader, management, manager,
  director, executive, c-level, vp, mentoring, mentorship, coaching, talent development,
  performance management, hiring, recruiting, team building, succession planning, collaboration, teamwork,
  cross-functional, cross-functional collaboration, stakeholder management, stakeholder engagement,
  relationship management, partnership, vendor management, client management, account management,
  community building, open source, contributor, problem solving, problem-solving, analytical thinking,
  critical thinking, decision making, decision-making, root cause analysis, troubleshooting, debugging,
  diagnostic, systems thinking, first principles, research, investigation, data-driven,
  data-driven decision making, project management, program management, portfolio management,
  product management, product owner, product ownership, planning, roadmap, roadmapping, prioritization,
  backlog management, sprint planning, release management, delivery management, risk management,
  risk assessment, mitigation, escalation, budget management, resource management, capacity planning,
  scrum master, agile coach, iteration planning, retrospective, self-motivated, self-starter, proactive,
  initiative, ownership, accountability, responsibility, reliability, dependable, trustworthy,
  attention to detail, detail-oriented, thoroughness, accuracy, precision, adaptability, flexibility,
  resilience, persistence, grit, fast learner, quick learner, continuous learning, growth mindset, autonomous,
  independent, results-driven, results-oriented, goal-oriented, deadline-driven, multitasking,
  time management, organizational skills, work ethic, professionalism, integrity, ethics, creativity,
  creative thinking, innovation, innovative, ideation, strategic thinking, strategic planning, strategy,
  vision, visionary, entrepreneurial, entrepreneurship, intrapreneurship, product sense, design thinking,
  user-centered design, empathy, ux research, business acumen, business development, go-to-market, gtm,
  market research, competitive analysis, benchmarking, customer success, customer service,
  customer experience, cx, customer focus, user experience, ux, user research, usability, accessibility, a11y,
  client relations, client satisfaction, nps, csat, churn reduction, negotiation, conflict resolution,
  mediation, facilitation, consensus building, emotional intelligence, eq, active empathy, cultural awareness,
  diversity and inclusion, dei, inclusive, equity, networking, relationship building, influence, persuasion,
  diplomacy, presentation, pitching, executive communication, c-suite communication
`);

/** Interchangeable names of one thing. */
export const synonymGroups = `
  javascript = js; typescript = ts; python = py; c++ = cpp; c# = csharp; golang = go;
  react.js = reactjs = react; vue.js = vuejs = vue; next.js = nextjs; node.js = nodejs; express.js = express;
  machine learning = ml; deep learning = dl; natural language processing = nlp; computer vision = cv;
  reinforcement learning = rl; large language model = llm; retrieval augmented generation = rag;
  artificial intelligence = ai; tensorflow = tf; pytorch = torch; scikit-learn = sklearn;
  amazon web services = aws; google cloud platform = gcp = google cloud; microsoft azure = azure;
  kubernetes = k8s; amazon s3 = s3; amazon ec2 = ec2; amazon rds = rds; amazon ecs = ecs; amazon eks = eks;
  amazon lambda = lambda; google kubernetes engine = gke; azure kubernetes service = aks;
  continuous integration = ci; continuous delivery = cd;
  ci/cd = cicd = continuous integration continuous delivery; infrastructure as code = iac;
  site reliability engineering = sre; postgresql = postgres; microsoft sql server = sql server = mssql;
  amazon dynamodb = dynamodb; google bigquery = bigquery; application programming interface = api;
  software development kit = sdk; command line interface = cli; graphical user interface = gui;
  user interface = ui; user experience = ux; domain-driven design = ddd; test-driven development = tdd;
  behavior-driven development = bdd; object-oriented programming = oop = object oriented programming;
  functional programming = fp; representational state transfer = rest = restful;
  service-oriented architecture = soa; event-driven architecture = eda; single sign-on = sso;
  multi-factor authentication = mfa = 2fa; json web token = jwt; oauth 2.0 = oauth2 = oauth;
  openid connect = oidc; transport layer security = tls; secure sockets layer = ssl;
  cross-site scripting = xss; cross-site request forgery = csrf; structured query language = sql;
  extract transform load = etl; extract load transform = elt; data build tool = dbt; apache kafka = kafka;
  apache spark = spark; apache airflow = airflow; apache hadoop = hadoop; apache flink = flink;
  product management = pm; project management = pm; key performance indicator = kpi = kpis;
  return on investment = roi; software as a service = saas; platform as a service = paas;
  infrastructure as a service = iaas; minimum viable product = mvp; applicant tracking system = ats;
  customer relationship management = crm; enterprise resource planning = erp;
  diversity equity inclusion = dei = diversity and inclusion; net promoter score = nps;
  customer satisfaction = csat; go to market = gtm = go-to-market; pull request = pr; merge request = mr;
  json = javascript object notation; yaml = yml; xml = extensible markup language;
  grpc = google remote procedure call; graphql = graph ql; websocket = web socket = ws;
  hypertext markup language = html; cascading style sheets = css; progressive web app = pwa;
  single page application = spa; server side rendering = ssr; static site generation = ssg;
  incremental static regeneration = isr
`
  .trim()
  .split(/;\s+/)
  .map((group) => group.split(" = "));

/** Filler that never counts as a keyword of a posting. */
export const atsStopWords = new Set(
  list(`
  a, an, the, and, or, but, in, on, at, to, for, of, with, by, from, as, is, was, are, were, be, been, being,
  have, has, had, do, does, did, will, would, could, should, may, might, shall, can, our, your, their, its,
  we, you, they, it, this, that, these, those, i, me, my, he, she, him, her, us, them, who, which, what, when,
  where, while, how, if, all, any, both, each, few, more, most, other, some, such, than, too, very, just,
  about, above, after, before, between, into, through, during, not, no, only, own, same, so, then, there,
  also, well, up, out, over, under, again, further, once, experience, work, working, worked, using, use, used,
  ability, including, include, includes, please, required, requirements, must, need, needs, role, position,
  candidate, team, company, join, make, help, ensure, support, provide, develop, build, strong, good, great,
  excellent, skills, skill, knowledge, understanding, proven, demonstrate, demonstrated, demonstrating,
  responsible, responsibilities, opportunity, opportunities, apply, application, employer, employee, full,
  time, part, new, looking, seeking, hiring, years, year, least, minimum, preferred, equivalent, related,
  relevant, similar, various, multiple, across, within, following, plus, bonus, competitive, salary, benefits,
  401k, pto, vacation, health, dental, vision, insurance, remote, hybrid, onsite, office, location, travel,
  equal, eoe, diversity, inclusion, qualified
`),
);

/** Words of a job title that say nothing about the work: seniority, contract, place and filler. */
export const titleStopWords = new Set(
  list(`
  a, an, the, and, or, to, for, with, in, at, of, as, is, you, we, our, will, who, that, this, experienced,
  senior, junior, mid, level, full, stack, lead, principal, staff, associate, remote, hybrid, onsite,
  contract, permanent, freelance, part, time
`),
);

/** Words that many titles share. What is left of a title tells its field. */
export const genericTitleWords = new Set([
  ...titleStopWords,
  ...list(`
  engineer, engineering, developer, development, architect, manager, management, director, specialist,
  analyst, consultant, technologist, professional, individual, contributor, ic, member, technical, software,
  application, platform, product, program, project, team, global, intern, internship, contractor, consulting
`),
]);

/**
 * These are labels without a rank of their own. The rank is the `value` in `degreePatterns`, so
 * compare levels by that and not as strings: "cert" sorts after "bachelors" although their values
 * are 1 and 2. "associate" and "cert" share the value 1, so the number alone can't tell them
 * apart, and only the order of the array puts "associate" first. A text with both "MBA" and
 * "bachelor" is "masters", value 3, since that entry comes earlier. A level added here also needs
 * an entry there, at its place in the order; the compiler accepts the array without one.
 */
export type DegreeLevel = "phd" | "masters" | "bachelors" | "associate" | "cert";

/**
 * From the highest degree down: the first that a text mentions is the text's level. "MD" and "JD" are none: "Baltimore, MD"
 * and "see the JD" would ask everybody for a doctorate.
 */
export const degreePatterns: readonly { level: DegreeLevel; value: number; pattern: RegExp }[] = [
  { level: "phd", value: 4, pattern: /\b(?:ph\.?d\.?|pharm\.?d\.?|doctorate|doctoral)\b/i },
  {
    level: "masters",
    value: 3,
    pattern:
      /\b(?:master'?s?|mba|m\.?s\.?|m\.?eng\.?|m\.?sc\.?|m\.?s\.?n\.?|(?<!\d ?)m\.?p\.?h\.?|graduate degree|postgraduate)\b/i,
  },
  {
    level: "bachelors",
    value: 2,
    pattern:
      /\b(?:bachelor'?s?|b\.?s\.?|b\.?a\.?|b\.?eng\.?|b\.?sc\.?|b\.?s\.?n\.?|b\.?b\.?a\.?|b\.?tech\.?|undergraduate|four.year degree)\b/i,
  },
  { level: "associate", value: 1, pattern: /\b(?:associate'?s?|a\.?s\.?|a\.?a\.?|two.year degree)\b/i },
  {
    level: "cert",
    value: 1,
    pattern: /\b(?:bootcamp|boot camp|coding school|certificate program|certification|cert\.?)\b/i,
  },
];
